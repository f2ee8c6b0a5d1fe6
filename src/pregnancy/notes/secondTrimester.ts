/** Weeks 14 to 27. From week 20 on, lengths are from head to heel. */
export const secondTrimester: readonly string[] = [
  // week 14
  `A new trimester, and a baby as big as a lemon 🍋

There is a proper neck now, lifting the chin off the chest, and a face that tries out squints, frowns and puckers. They are exercises rather than opinions, for the time being. The roof of the mouth is complete, and the arms are coming into proportion with a body of about 3.4 in (8.7 cm) and 1.5 oz (43 g).

*Your body:* Appetite and energy often find their way back during these weeks. If yours do, walking, swimming or a prenatal class are good ways to spend them, at a pace that still lets you talk. Ask your midwife or doctor what suits your pregnancy.

*Feelings:* Feeling better can bring a doubt of its own: am I still pregnant? The quiet stretch between nausea and first kicks unsettles many people.`,

  // week 15
  `You could cup your baby like a large orange 🍊

The skin is so fine that blood vessels show through it, and a soft down called lanugo is starting to cover it. The pattern in which the hair will grow is being laid out on the scalp, cowlick included. Measuring some 4 in (10.1 cm) and weighing 2.5 oz (70 g), your baby can move every joint, and the legs are catching up with the arms.

*Your body:* All that extra blood flow reaches your nose and gums as well. A stuffy nose, a small nosebleed or pink on the toothbrush are all common. Use a soft brush and keep your dental appointments, because gums need more care in pregnancy, and let the dentist know that you are expecting.`,

  // week 16
  `An avocado would make a good stand-in this week 🥑

Stronger back muscles let your baby hold the head straighter, and behind closed lids the eyes make their first slow movements. The hands can form a fist and sometimes find each other, or the cord. Length is about 4.6 in (11.6 cm) and weight about 3.5 oz (100 g), with a growth spurt just ahead.

*Your body:* The top of your uterus is about halfway between pubic bone and navel. If you have been pregnant before, you might recognize a faint flutter already. In a first pregnancy it usually takes a few weeks more.

*Feelings:* Too round for your jeans and not yet obviously pregnant is an awkward place to be. Bumps keep very different schedules, and someone else’s photo is no measure of yours.`,

  // week 17
  `Your baby has filled out to the size of a pear 🍐

The first fat is beginning to form under the skin, to serve later as warmth and fuel. The umbilical cord is growing thicker and stronger, its three vessels cushioned in a firm jelly that protects them from kinks. At the end of it floats someone 5.1 in (13 cm) long, weighing about 5 oz (140 g), who spends a good part of the day practicing sucking and swallowing.

*Your body:* A quick jab low on one side when you sneeze, laugh or roll over is often a stretched round ligament, one of the bands that hold the uterus. Moving more slowly helps. Pain that stays, is severe, or comes with bleeding or fever is different: call your midwife or doctor right away.

*Feelings:* Dreams can be wonderfully odd now. They are a mind sorting through a big change, and no forecast.`,

  // week 18
  `About as long as a big bell pepper, and all ears 🫑

Those ears now stand out from the head, and the tiny bones inside them are hardening. Over the coming weeks the first sounds will get through: your heartbeat, your breathing, your lunch. Your baby, around 5.6 in (14.2 cm) and 6.7 oz (190 g), can also yawn and hiccup.

The detailed anatomy scan is usually done between now and week 22. It looks closely at the heart, brain, spine and other organs, and at where the placenta lies. If you want the sex to stay a surprise, say so at the start.

*Your body:* Blood pressure tends to dip in mid-pregnancy, so stand up slowly and keep water nearby. Tell your midwife or doctor about dizziness that keeps returning, and get checked right away if you faint.`,

  // week 19
  `This week’s match is a big, sun-ripened mango 🥭

Months in a bath are hard on skin, so your baby is growing a creamy white coat called vernix to protect it. In the brain, separate areas are being set aside for touch, taste, smell, hearing and sight. The tape would read about 6 in (15.3 cm), the scale 8.5 oz (240 g).

*Your body:* Bubbles, a tiny fish turning, popcorn far away: first movements are easy to mistake for digestion. You are most likely to catch them while lying still. Your skin may be changing too, with darker nipples, a line down your belly or patches on your face. Shade and sunscreen help with the patches.

*Feelings:* Still waiting for that flutter? A placenta at the front of the uterus muffles a lot, and it can take a few weeks longer.`,

  // week 20
  `Halfway there, and as long as a large banana 🍌

Until now your baby was measured from head to bottom. From this week the legs count too, which explains the leap to about 10 in (25.6 cm), at a weight of around 10.5 oz (300 g). Spells of rest and activity are starting to alternate, and the bowel is collecting meconium, the dark, sticky stuff of the first diapers.

*Your body:* Your uterus has reached your navel. From here on, a severe or lasting headache, changes in your vision, pain under the ribs or sudden swelling of face or hands need a call to your midwife or doctor right away. They can be signs of preeclampsia, which is why your blood pressure is taken at every visit.

*Feelings:* Twenty weeks is worth marking. A photo or a few lines in your journal will be good to find one day.`,

  // week 21
  `Stretched out, your baby rivals a long carrot 🥕

The taste buds are at work, and there is something to taste: flavors from your meals, such as garlic, vanilla or carrot itself, find their way into the amniotic fluid. The bone marrow is taking on more of the job of making blood cells. At roughly 10.5 in (26.7 cm) and 12.7 oz (360 g), your baby is strong enough to turn flutters into nudges.

*Your body:* Your own blood supply is growing fast, and that takes iron. Beans, lentils, leafy greens and well-cooked meat supply it, and fruit at the same meal helps you absorb it. Mention unusual tiredness or breathlessness at your next visit, since a simple test can check for anemia.

*Feelings:* Some people fall in love at the first kick. Others need to meet the person first. Both grow into close families.`,

  // week 22
  `Heft a large sweet potato: that’s about right 🍠

With eyebrows, lashes on the way and clearly drawn lips, your baby looks like a very slender newborn, some 11 in (27.8 cm) long and 15 oz (430 g) in weight. Touch is the great pastime. Hands stroke the face, grab a foot and press against the wall of the uterus.

*Your body:* As your center of gravity moves forward, your lower back takes up the slack. Low shoes, bending at the knees and a pillow between your legs at night all help. Sharp pain at the front of the pelvis on stairs or when turning in bed is worth reporting, as physical therapy can do a lot for it.

*Feelings:* A visible bump attracts comments, advice and sometimes hands. “Please don’t” is a complete and polite answer.`,

  // week 23
  `Your baby weighs as much as a glossy eggplant 🍆

That is a little over 1 lb (500 g), spread along 11.4 in (28.9 cm). The skin is wrinkled, a size too big until the fat catches up. In the lungs a fine net of blood vessels is spreading, and the chest rises and falls in rehearsal, moving fluid instead of air. Behind the lids, the eyes have begun to dart about during sleep.

*Your body:* Calf cramps like to strike at night. Pull your toes toward your shin, and try a stretch before bed. Ankles that puff up a little by evening are common as well. One leg that is swollen, warm or painful needs to be seen the same day, and chest pain or sudden shortness of breath is an emergency, because blood clots are more likely in pregnancy.`,

  // week 24
  `A foot long now, like an ear of corn in its husk 🌽

At about 12 in (30 cm) and 1.3 lb (600 g), your baby is reaching a milestone: the lungs are starting to make surfactant, which will one day keep their air sacs open. The inner ear has developed enough to register movement, so your walk has become a kind of rocking.

A test for gestational diabetes is commonly offered between now and week 28. The condition comes from the placenta’s hormones, often has no symptoms, and is nobody’s fault.

*Your body:* If you haven’t felt your baby move yet, tell your midwife or doctor now. Once you know the movements, call right away if they become fewer or stop, by day or night. And from here until week 37, call at once about regular tightenings, pressure low in the pelvis, leaking fluid or any bleeding, as these can be signs of early labor.`,

  // week 25
  `Head to heel, as long as an English cucumber 🥒

A slammed door may get you a kick in reply, because your baby can now be startled. The nostrils, plugged until recently, are opening, and the hair is getting its color. The usual figures for this week are 13.6 in (34.6 cm) and 1.5 lb (660 g), though babies differ more and more from here.

*Your body:* Heartburn has two helpers now: a hormone that relaxes the top of your stomach, and a uterus pushing from below. Smaller meals, an earlier dinner and an extra pillow often ease it, and a pharmacist can suggest a remedy that is suitable in pregnancy.

*Feelings:* Kicks may be strong enough to share with a hand on your belly. They tend to stop the moment anyone tries, so it may take patience, and is lovely when it works.`,

  // week 26
  `Imagine a tall head of romaine, leaves and all 🥬

After some four months sealed shut, the eyelids are getting ready to open. Hearing is sharper, too, and of all voices yours comes through best, since it travels through your body as well as the air. Your listener is about 14 in (35.6 cm) long and weighs near 1.7 lb (760 g).

*Your body:* The pelvic floor is carrying more each week, and a sneeze may let you know. Squeeze as if holding back pee and gas, then let go fully. A few rounds a day help now and after the birth, and your midwife can check that you have found the right muscles. If your baby moves less than you are used to, call right away.

*Feelings:* Talking to a bump can feel silly at first. A song, a recipe or a complaint about the traffic will all do. Newborns know the voice they heard in these months.`,

  // week 27
  `As hefty as a really big bunch of broccoli 🥦

In the last week of the second trimester your baby comes to about 14.4 in (36.6 cm) and 1.9 lb (875 g). The brain, smooth until lately, is folding into grooves that make room for more connections. A run of small, evenly spaced jumps in your belly is most likely hiccups.

*Your body:* Stretching skin can itch, and stretch marks depend more on your genes than on any cream. Strong itching, especially of palms and soles or at night, needs a prompt call and a blood test, as it can come from the liver. If it hasn’t come up yet, ask about the whooping cough vaccine, which passes protection on to your baby.

*Feelings:* The birth may be starting to feel real. A class is a good place for your questions, and for meeting people who have the same ones.`,
]

/** Weeks 0 to 13. Lengths are from crown to rump. */
export const firstTrimester: readonly string[] = [
  // week 0
  `Pregnancy has an odd way of telling time: the count begins on the first day of your last period, about two weeks before there is anything to count. That day is simply the easiest one to know. Your due date lies 280 days after it, and is best thought of as the middle of a few likely weeks. If you had fertility treatment or your cycles vary, your midwife or doctor may work it out another way.

*Your body:* The uterus is shedding its old lining and starting fresh. If you are planning ahead, this is a good moment to ask about folic acid, which matters most in the very first weeks, and to go through any medicines you take with a doctor or pharmacist before changing them.`,

  // week 1
  `There is no baby yet, but the preparations are under way. In your ovaries a handful of tiny fluid-filled sacs, the follicles, have begun to ripen, each with one egg inside. Over these days one of them usually pulls ahead of the rest. The egg in it has been with you since before you were born.

*Your body:* Rising estrogen is building a soft new lining in the uterus. Toward the end of the week you may notice clearer, stretchier discharge, a sign that the fertile days are near. It is a good time to leave alcohol and tobacco behind, and your doctor can help if that is hard.

*Feelings:* Perhaps you are hoping, or perhaps you are reading this months later and working out where it all began. Either way, it began on an ordinary day.`,

  // week 2
  `In a cycle of about 28 days, this is the week of conception. An ovary releases its egg, and within a day or so a single sperm joins it in the fallopian tube. The new cell carries 46 chromosomes, half from each, in a mix that has never existed before. It divides into two, then four, then eight, drifting toward the uterus as it goes.

*Your body:* Some people feel ovulation as a brief twinge low on one side, and many feel nothing. Afterward progesterone takes over and nudges your resting temperature up a little. A test can’t show anything yet, because the hormone it looks for isn’t being made.

*Feelings:* So much may be happening, and there is no way to peek. If the wait is getting long, plan something you enjoy that has nothing to do with it.`,

  // week 3
  `A hollow ball of a hundred or so cells has reached the uterus and is nestling into its lining. This is implantation. The cells have already divided up the work: an inner cluster will become your baby, while the outer layer starts on the placenta and sends out hCG, the hormone that tells your body to hold off the next period.

*Your body:* A trace of pink or brown spotting or a mild cramp can come with these days, though most people notice neither. Tender breasts and bloating feel just the same whether a period or a pregnancy is coming. A test taken now can be negative simply because it is early, so try again once your period is due.

*Feelings:* Reading meaning into every twinge is very human. Having no signs at all says nothing about the answer.`,

  // week 4
  `Around now a period fails to arrive and a test may show its second line. The embryo is barely a speck, yet it is sorting itself into three layers: one for brain, nerves and skin, one for heart, bones and muscles, and one for lungs and gut. A little yolk sac looks after it while the placenta is being built.

*Your body:* You may feel sleepy, a bit crampy, or exactly as usual. Call a midwife or doctor to arrange your first visit, and tell them soon about any health condition or regular medicine; don’t stop a prescription on your own. Unless you do already, take 400 micrograms of folic acid a day from now on, and leave out alcohol and tobacco altogether. If that is hard, your doctor can help.

*Feelings:* Joy, shock, fear and plain disbelief can all fit into the same five minutes. Whatever came first for you, it says nothing about the parent you will be.`,

  // week 5
  `Your baby is about as tiny as a strawberry seed 🍓

At roughly 0.08 in (2 mm), the embryo is busy with two large projects. A groove along its back is folding into the neural tube, the beginning of brain and spinal cord. And two tiny tubes are merging into a heart, which gives its first flickers around the end of this week.

Some foods can carry germs that are dangerous to your baby. Until the birth, leave out smoked fish, raw milk and cheese that isn’t pasteurized, and heat cold cuts until they steam.

*Your body:* Sore breasts and extra trips to the bathroom are often the first things to show. Have any bleeding checked by your midwife or doctor. Strong or one-sided belly pain, pain at the tip of your shoulder, or feeling faint needs emergency care, since it can mean that the pregnancy is growing outside the uterus.

*Feelings:* It is strange to carry such big news through a normal day. Who hears it, and when, is yours to decide.`,

  // week 6
  `Think of an apple seed, curled up like a comma 🍎

From top to tail, and there really is a small tail for now, your baby measures about 0.2 in (5 mm). Buds are appearing where the arms will be, and dimples mark the places of eyes and ears. An internal ultrasound can often pick up the heartbeat, though a few days’ difference in dates may make it too soon to see.

*Your body:* Nausea tends to move in about now, and it pays no attention to the word “morning.” An empty stomach makes it worse, so try a cracker before you get up and small bites through the day. If you can’t keep fluids down, hardly pee, or feel dizzy, call your midwife or doctor the same day. There is treatment, and you needn’t wait until it is unbearable.`,

  // week 7
  `This week, picture one small, round blueberry 🫐

Your baby has doubled in length in a week, to about 0.4 in (1 cm). Much of that is head, because the brain is growing faster than anything else. The arm buds have flattened into paddles, nostrils are forming, and the umbilical cord now links your baby to the young placenta.

*Your body:* Your nose may have turned detective. Coffee, the fridge or a favorite soap can suddenly be too much, and some people get a metallic taste or a watering mouth. Fruit or yogurt from the fridge smells less than a hot meal. If your menu has shrunk to toast and fruit, eat what stays down and keep sipping.

*Feelings:* Feeling awful while nobody can see why is lonely. It is possible to want this baby very much and dislike these weeks.`,

  // week 8
  `Your little one has grown into a kidney bean 🫘

Ridges on the hands show where the fingers will be, and the upper lip and the tip of the nose are taking shape. At about 0.6 in (1.6 cm), your baby makes the first small twitching movements, far too slight for you to feel.

The first prenatal visit often falls in the next few weeks. Expect blood tests, a urine sample and many questions about your health and your family’s. Bring your own questions, too.

*Your body:* The tiredness of early pregnancy can feel like walking through water. You are building a placenta and making more blood, on a hormone that makes you drowsy. Going to bed at eight is a sensible plan.

*Feelings:* If an ad made you cry today, you are in good company. Hormones and exhaustion both turn up the volume.`,

  // week 9
  `A ripe cherry is just about your baby’s size 🍒

The tail has gone, the elbows bend, and toes can be made out. Eyelids are growing over the eyes and will soon seal them for several months. In a body of only 0.9 in (2.3 cm), the heart is racing along at around 170 beats a minute, about the fastest it will go in the whole pregnancy.

*Your body:* The hormone hCG is nearing its peak, so for many people this week and the next are the queasiest. Your breasts may have outgrown their bra well before your belly shows, and a soft one can help, even at night. Symptoms often come and go from day to day; if a change worries you, your midwife or doctor would rather hear from you.

*Feelings:* Let the standards slip a little. Accepting a cooked dinner counts as looking after your baby.`,

  // week 10
  `Your baby now measures up to a plump olive 🫒

With this week the embryo earns a new name: fetus. All the main organs have been laid down, and from here the work is mostly growing and maturing. Fingers and toes have lost their webbing, and the buds of the baby teeth are waiting in the jaw. All that fits into about 1.2 in (3.1 cm).

*Your body:* A tight waistband is still more bloating than baby. Progesterone slows digestion, and water, fiber and a daily walk help keep things moving. You may see blue veins across your chest as your circulation expands.

*Feelings:* Screening for chromosome conditions is offered from about now, and deciding can stir up a lot. The tests are your choice. Ask what each can and can’t tell you, and take the time you need.`,

  // week 11
  `From a seed to the whole strawberry in six weeks 🍓

Your baby is around 1.6 in (4.1 cm) long, and nearly half of that is head. The ears are moving toward their final place, nail beds are forming, and some of the soft skeleton has started to harden into bone. There is room to spare in there, and it gets used for stretches, bounces and whole somersaults.

*Your body:* Headaches are common at this stage, and are often helped by water, regular snacks and sleep. Check with a pharmacist, midwife or doctor before taking a painkiller, as some aren’t suited to pregnancy. A fever, or burning when you pee, deserves a call the same day: bladder infections come more easily now and should be treated.`,

  // week 12
  `Head to bottom, your baby matches a small kiwi 🥝

Reflexes are arriving. Fingers curl, toes flex, and the mouth opens and closes. The intestines, which grew so fast that they had to borrow space in the umbilical cord, have moved back into the belly. If you have an ultrasound around now, the length it finds, about 2.1 in (5.4 cm), is one of the best guides to your due date. Should the date move, you can change it in your pregnancy profile.

*Your body:* Your uterus is beginning to rise out of the pelvis. That may give your bladder a break, and lets a midwife try listening for the heartbeat through your belly.

*Feelings:* Nerves before a scan are very common, all the more if you have been through a loss. Bring someone whose hand you like to hold, and tell the staff how it is for you.`,

  // week 13
  `The first trimester ends with a little peach 🍑

Your baby is about 2.9 in (7.4 cm) long and weighs close to 0.8 oz (23 g). Vocal cords are forming, and the first ridges that will become fingerprints are rising on the fingertips. Your baby swallows amniotic fluid and the kidneys pass it out again, while the placenta has taken over making the hormones that keep the pregnancy going.

*Your body:* More thin, milky discharge is normal and helps keep infection out. If it itches, smells or changes color, have it checked. A gush or trickle of clear fluid is something else, and means a call right away in any week. Nausea often starts to loosen its grip now, though it keeps its own calendar.

*Feelings:* The chance of miscarriage is much lower from here, and many people breathe out for the first time. If your worry hasn’t heard the news yet, give it a while.`,
]

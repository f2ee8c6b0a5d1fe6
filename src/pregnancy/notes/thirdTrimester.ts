/** Weeks 28 to 40. */
export const thirdTrimester: readonly string[] = [
  // week 28
  `The third trimester opens with a whole cabbage 🥬

Your baby has reached about 2.2 lb (1 kg) and 14.8 in (37.6 cm), can blink, and may notice bright light as a glow through your belly. By now there is probably a rhythm to the day that you know better than anyone.

Get to know that rhythm. If the movements become fewer, weaker or just different, call your midwife or maternity unit right away, day or night. Don’t wait until tomorrow, and don’t rely on a home heartbeat monitor.

*Your body:* From now on it is safest to fall asleep on your side, either one. If you wake up on your back, simply roll over again. Visits come closer together, and if your blood is Rh negative you may be offered an injection around this week.`,

  // week 29
  `Your baby is about as heavy as a big coconut 🥥

Bones are hardening quickly and drawing on plenty of calcium, which yogurt, pasteurized cheese, tofu and fortified drinks help supply. Muscle is building as well, so the jabs from those 15.2 in (38.6 cm) and 2.5 lb (1.15 kg) can stop you in mid-sentence. Sometimes you can watch one travel under your shirt.

*Your body:* Slow digestion and the weight on your veins can bring constipation, hemorrhoids or varicose veins. None is glamorous and all are common. Fiber, water, walking and putting your feet up help, and your midwife has heard it all before, so do ask.

*Feelings:* Leave, money and childcare have a way of turning up at three in the morning. Write the thought down, and give it a time in daylight when someone can think along with you.`,

  // week 30
  `Carrying a three-pound bag of onions? About that 🧅

More exactly, it is around 2.9 lb (1.3 kg), with a length of 15.7 in (39.9 cm). The pupils are learning to narrow and widen with the light, and the hands have a real grip. As fat takes over the job of keeping your baby warm, the wrinkles start to smooth out.

*Your body:* The tiredness of the early weeks may be back, this time because sleep is hard to come by. Build yourself a nest with one pillow under the bump and one between the knees, and nap when you can. If your legs won’t keep still at night, mention it, since low iron can play a part.

*Feelings:* Ups and downs belong to these months. But if you have felt low, anxious or empty on most days for two weeks, tell your midwife or doctor; it is common and treatable. With any thought of harming yourself, get help right away.`,

  // week 31
  `This week the scale says one ripe cantaloupe 🍈

All five senses are sending news to the brain, and your baby can turn the head from side to side to follow it up. Sleep comes in more distinct stretches, some quiet and some active. From about 3.3 lb (1.5 kg) and 16.2 in (41.1 cm), weight will now climb much faster than length.

*Your body:* Your belly may go hard for half a minute and then soften. These practice contractions, called Braxton Hicks, are irregular and usually fade with rest, water or a change of position. If they turn regular or painful, or come with backache, fluid or blood, call your maternity unit right away. You may also find a few yellow drops of first milk in your bra. Having none says nothing about how feeding will go.`,

  // week 32
  `A dozen oranges weigh about what your baby does 🍊

Toenails are in place, there may be real hair on the head, and the stores of iron for the first months of life are filling up. Many babies turn head down around now, while others take a few more weeks to get their 16.7 in (42.4 cm) and 3.7 lb (1.7 kg) into position.

*Your body:* With the uterus pressing up toward your diaphragm, stairs may leave you puffing. Sitting tall gives your lungs more room. Breathlessness that is sudden, happens at rest, or comes with chest pain or a racing heart needs emergency care.

*Feelings:* It can be calming to put your wishes for the birth on one page: who will be with you, what comforts you, what you think about pain relief. It opens a conversation, and you may change your mind at any point.`,

  // week 33
  `A large pineapple, luckily without the prickles 🍍

While most of the skeleton is firming up, the plates of the skull stay separate, so that they can slide a little on the way out. Your antibodies are crossing the placenta in growing numbers, a loan that helps your baby through the first months. This week’s average is 17.2 in (43.7 cm) and 4.2 lb (1.9 kg).

*Your body:* You may be the warmest person in every room. Extra fluid can also press on a nerve in the wrist and make your fingers tingle, above all at night, which a splint often relieves. Swelling that comes on suddenly in your face or hands is a reason to have your blood pressure checked right away.

*Feelings:* An urge to sort every drawer in the house is known as nesting. Enjoy it, and leave the ladder to someone else.`,

  // week 34
  `Round and sweet, your baby matches a honeydew 🍈

The fingernails have reached the fingertips, and arms and legs are growing plump. The amniotic fluid is at about its fullest, yet at 17.7 in (45 cm) and 4.7 lb (2.1 kg) your baby lies with knees drawn up. A tune that you play often now may be recognized after the birth.

*Your body:* Kicks may feel more like rolls and long pushes, with a heel lodged under your ribs. They should not become fewer: babies don’t move less because space is tight. If you notice less, call your maternity unit at once, even if you have been checked before.

*Feelings:* Spare a thought for the weeks after the birth. Who could cook, who could hold the baby while you sleep, whom can you call in tears? People are often glad to be asked.`,

  // week 35
  `Lift a five-pound sack of potatoes and add a bit 🥔

Your baby is near 5.3 lb (2.4 kg) and 18.2 in (46.2 cm), and puts on about an ounce a day. The kidneys are fully formed, and sucking and swallowing are learning to work as a team. The brain still has a lot to do, and will grow by about half its present weight before the due date.

This is a good week to pack a bag, fit the car seat, and prepare a firm, flat, empty place where your baby can sleep on their back. Save the number of your maternity unit in your phone.

*Your body:* A head on your bladder means frequent trips to the bathroom, but keep drinking. In many places a swab for group B strep is offered in the next couple of weeks. It is a common germ, and knowing about it lets your team protect your baby during labor.`,

  // week 36
  `Your baby would balance a plump pie pumpkin 🎃

The cheeks have filled out, with pads of fat that will help with feeding, and most of the downy hair is gone. Your midwife or doctor will feel how these 18.7 in (47.4 cm) and 5.8 lb (2.6 kg) are lying. Most babies are head down by now. If yours isn’t, you can talk through the choices, which may include trying to turn the baby from outside.

*Your body:* In a first pregnancy the head often sinks into the pelvis some weeks before labor. Breathing and eating get easier, and walking turns into more of a sway. With later babies this may not happen until labor starts.

*Feelings:* Wanting it to be over and not feeling ready can be true at once. If fear of the birth is taking up a lot of room, say so. Talking it through beforehand really can help.`,

  // week 37
  `You’re carrying a full basket of apples by now 🍏

Week 37 begins what is called early term. Your baby, at about 19.1 in (48.6 cm) and 6.3 lb (2.9 kg), is rehearsing for life outside with breathing movements, thumb sucking and blinking. Lungs and brain still gain from the days that remain.

*Your body:* As the cervix softens you may lose the mucus plug, a blob of jelly that can be streaked pink or brown. Labor might be hours or weeks away. Call your maternity unit when your water breaks, whether as a gush or a trickle, and go in at once if the fluid is green or brown or if you have fresh bleeding. Ask now at what point they want to hear about contractions.

*Feelings:* Every twinge may raise the question, is this it? Nobody minds a false alarm. Answering that question is what they are there for.`,

  // week 38
  `As long as a bunch of Swiss chard, stalks and all 🥬

There is not much left to finish. Most of the creamy vernix has worn away, apart from what hides in the creases, and the grasp is firm enough to hold your finger. The eyes have a color, though it may change during the first year. Typical now are 19.6 in (49.8 cm) and 6.8 lb (3.1 kg), with healthy babies well to either side.

*Your body:* Tightenings may come for an hour in the evening and then fade. Those of labor grow longer, stronger and closer together, whatever you do. Brief zings deep in the pelvis are usually the head pressing on a nerve. Constant, severe pain, or a belly that stays hard, needs emergency care.

*Feelings:* These in-between days can be slow and tender. Spend one on something that is easier with two free hands.`,

  // week 39
  `Full term, and as solid as a small watermelon 🍉

Your baby is around 20 in (50.7 cm) long and weighs some 7.3 lb (3.3 kg). A special brown fat between the shoulders stands ready to make heat in the first days, and the lungs are well stocked with surfactant for the first breath. Those eyes will focus best at about the distance from your arms to your face.

*Your body:* A dull backache, cramps like a period’s or looser bowels can be the opening notes of labor. The early part often takes many hours, so rest, eat lightly and drink. Your baby should keep moving as usual, right up to and during labor; call at once if not. If a cesarean is planned, it is often set for this week.

*Feelings:* You don’t owe an answer to every “Any news?” It is fine to put the phone away and let your world get small.`,

  // week 40
  `Your due date is here, and so is a fine pumpkin 🎃

The average newborn measures about 20.2 in (51.2 cm) and weighs 7.6 lb (3.5 kg). Only around one baby in twenty arrives on the date itself, and first babies often take some days longer. When yours comes, expect someone damp, creased and perhaps a little pointy-headed, who already knows your voice.

*Your body:* If labor hasn’t begun, your midwife or doctor will talk with you about extra checks, a membrane sweep, and whether and when to induce. Ask them before trying any home remedy. Fewer movements, bleeding, your water breaking, a fever or a severe headache still mean calling right away.

*Feelings:* Each day past the date can feel like a week. However this birth unfolds, you have spent forty weeks growing a whole person. Be as gentle with yourself as you plan to be with them.`,
]

import { FORTUNE, FORTUNE_CARDS } from '../../src/activity/fortuneRules';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Text } from '../../src/core/texts';
import { isRunning, runningOf, runningActivities } from './schedule';
import { addMessage } from './activityMessages';
import { dailyCountsOf } from '../core/daily';
import { Deed, onDeed } from '../tasks/deeds';
import { on } from '../core/handlers';
import { heroById } from '../heroes/heroes';
import { legionOf } from '../legion/legions';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give, countInBag, pay } from '../player/rewards';
import { row } from '../core/tables';

/** `option` of an exchange of all sets, instead of one. */
const ALL_SETS = 1;
const PAY_CARD = 20106;
const SOULS_PER_CARD = 5;
const NO_LEGION = '---';

/** Items (cards) that players get for victories while an activity runs, and how many of them per day. */
const CARDS_FROM_VICTORIES = [
  { panel: PanelManageIdx.ACTIVITY_GOOD_FORTUNE_FIVE_FORTUNE, cards: FORTUNE_CARDS, perDay: 8 },
  { panel: PanelManageIdx.ACTIVITY_PAY_CARD, cards: [PAY_CARD], perDay: 3 },
];

onDeed(Deed.BATTLE_WON, (context) => {
  const today = dailyCountsOf(context.player, context.now);
  const running = runningActivities(context).filter((run) => isRunning(run, context.now));
  for (const { panel, cards, perDay } of CARDS_FROM_VICTORIES) {
    const counter = `cards_${panel}`;
    const cardsToday = today[counter] ?? 0;
    const isActivityRunning = running.some(({ define }) => define.panelid === panel);
    if (!isActivityRunning || cardsToday >= perDay) continue;
    today[counter] = cardsToday + 1;
    const randomCard = cards[Math.floor(Math.random() * cards.length)];
    give(context, `3:${randomCard}:1`);
  }
});

/** Exchanges sets of five different cards for the item `FORTUNE`: one set, or all sets that the player has. */
on('ProtoActivity_ActivitySynthesisItemReq', ({ option }, context) => {
  runningOf(context, PanelManageIdx.ACTIVITY_GOOD_FORTUNE_FIVE_FORTUNE);
  const sets = Math.min(...FORTUNE_CARDS.map((card) => countInBag(context.player, card)));
  need(sets > 0, Text.NOT_ENOUGH);
  const exchangedSets = option === ALL_SETS ? sets : 1;
  pay(context, FORTUNE_CARDS.map((card) => `3:${card}:${exchangedSets}`).join(','));
  const rewardStr = `3:${FORTUNE}:${exchangedSets}`;
  give(context, rewardStr);
  return { rewardStr };
});

/** Exchanges a blank card for souls of a hero that another player owns. The other player loses nothing. */
on('ProtoActivity_ActivityStoleHeroReq', ({ playerUid, heroId }, context) => {
  const { player, server } = context;
  const run = runningOf(context, PanelManageIdx.ACTIVITY_COPY_CARD);
  const owner = server.playerByUid(Number(playerUid));
  const soul = row('HERO', heroId)?.needSoul;
  need(owner && owner !== player && soul && heroById(owner, heroId), Text.HERO_NOT_AVAILABLE);
  pay(context, `3:${run.define.itemid}:1`);
  const rewardStr = `3:${soul}:${SOULS_PER_CARD}`;
  give(context, rewardStr);
  const tag = legionOf(context)?.tag || NO_LEGION;
  addMessage(context, run, 'stoleRecord', `${tag},${profileOf(player).name},${heroId}`);
  return { rewardStr };
});

/*
 * Runs two activities: one hands out cards for won battles and trades full sets of them for
 * fortunes, the other spends an item on souls of another player's hero. Both deal in reward
 * strings of the form kind:id:count, which pay takes and give hands out. The number of cards won
 * in a day is kept in the player's daily record.
 */
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Text } from '../../src/core/texts';
import { isRunning, runningOf, runs } from '../activities/schedule';
import { writeLine } from '../activities/state';
import { daily } from '../daily';
import { Deed, onDeed } from '../deeds';
import { on } from '../handlers';
import { heroById } from '../heroes';
import { profile } from '../profile';
import { need } from '../Refusal';
import { give, owned, pay } from '../rewards';
import { row } from '../tables';

const CARDS = [20108, 20109, 20110, 20111, 20112];
const FORTUNE = 20107;
const ALL_SETS = 1;
const CARDS_A_DAY = 8;
const SOULS_PER_CARD = 5;
const NO_LEGION = '---';

/** Battles bring cards, so many a day. */
onDeed(Deed.BATTLE_WON, (context) => {
  const today = daily(context.player, context.now);
  const runsNow = runs(context).some(
    (run) => run.define.panelid === PanelManageIdx.ACTIVITY_GOOD_FORTUNE_FIVE_FORTUNE && isRunning(run, context.now),
  );
  // Ends the deed quietly instead of refusing, as a won battle must not fail because the activity
  // is over or the eighth card of the day has been given.
  if (!runsNow || (today.fortuneCards ?? 0) >= CARDS_A_DAY) return;
  today.fortuneCards = (today.fortuneCards ?? 0) + 1;
  // The random index runs from 0 to 4, so the five cards are equally likely.
  give(context, `3:${CARDS[Math.floor(Math.random() * CARDS.length)]}:1`);
});

/** Five different cards make a fortune: one, or as many as there are full sets. */
on('ProtoActivity_ActivitySynthesisItemReq', ({ option }, context) => {
  runningOf(context, PanelManageIdx.ACTIVITY_GOOD_FORTUNE_FIVE_FORTUNE);
  // The rarest card sets the limit: holding 3, 1, 4, 2 and 2 makes one set, and a single missing
  // card makes none.
  const sets = Math.min(...CARDS.map((card) => owned(context.player, card)));
  need(sets > 0, Text.NOT_ENOUGH);
  const made = option === ALL_SETS ? sets : 1;
  pay(context, CARDS.map((card) => `3:${card}:${made}`).join(','));
  const rewardStr = `3:${FORTUNE}:${made}`;
  give(context, rewardStr);
  return { rewardStr };
});

/** A blank card takes souls of a hero whom another player commands; he loses nothing. */
on('ProtoActivity_ActivityStoleHeroReq', ({ playerUid, heroId }, context) => {
  const { player, server } = context;
  const run = runningOf(context, PanelManageIdx.ACTIVITY_COPY_CARD);
  const other = server.playerByUid(Number(playerUid));
  const soul = row('HERO', heroId)?.needSoul;
  need(other && other !== player && soul && heroById(other, heroId), Text.HERO_NOT_AVAILABLE);
  // Paid only after all checks, so a refused request costs no item.
  pay(context, `3:${run.define.itemid}:1`);
  const rewardStr = `3:${soul}:${SOULS_PER_CARD}`;
  give(context, rewardStr);
  writeLine(context, run, 'stoleRecord', `${NO_LEGION},${profile(player).name},${heroId}`);
  return { rewardStr };
});

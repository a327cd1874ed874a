import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { choiceText, claimPack, packState, sellPack } from '../activities/packs';
import { isRunning, rowsOf, runningActivities } from '../activities/schedule';
import { onActivity, OPEN, TAKEN } from '../activities/state';
import { countUpTo } from '../core/daily';
import { need, refuse } from '../core/Refusal';
import { pay, parseRewards } from '../player/rewards';
import { onSign } from '../player/signs';
import { setting } from '../core/tables';

// Gift packs whose contents the player chooses

onActivity(PanelManageIdx.ACTIVITY_CHOOSE_GIFT, {
  show: (_context, run, deeds) => ({
    rows: Object.fromEntries([...rowsOf(run, 'GiftPay_1').values()].map((pack) => [pack.id, packState(deeds, pack)])),
    texts: choiceText(deeds),
  }),
  claim: (_context, run, deeds, id) => claimPack(deeds, rowsOf(run, 'GiftPay_1').get(String(id))),
  sell: (_context, run, deeds, product, [id, choices]) =>
    sellPack(deeds, rowsOf(run, 'GiftPay_1').get(id), product, choices),
});

// Sale of hero souls. An award id is ten times the id of the hero's row, plus the number of the offer (1 to 3).

/** Number of the largest of the three offers for each hero. */
const LARGEST_OFFER = 3;

/** Each player can buy a limited number of souls of each hero. */
onActivity(PanelManageIdx.ACTIVITY_GATHER_HERO, {
  show: (_context, run, { taken, counters }) => ({
    rows: Object.fromEntries(
      [...rowsOf(run, 'GATHER_HERO').values()].map(({ id, limitetime }) => {
        const leftnum = Number(limitetime) - (taken[id] ?? 0);
        return [id, { leftnum, status: leftnum > 0 ? OPEN : TAKEN }];
      }),
    ),
    counters,
  }),
  claim(context, run, { taken, counters }, award) {
    const id = Math.floor(award / 10);
    const offer = award % 10;
    const row = rowsOf(run, 'GATHER_HERO').get(String(id));
    need(row && offer >= 1 && offer <= LARGEST_OFFER, Text.SOLD_OUT);
    const reward = row[`item${offer as 1 | 2 | 3}`];
    const sold = (taken[id] ?? 0) + parseRewards(reward)[0].count;
    need(sold <= Number(row.limitetime), Text.SOLD_OUT);
    if (offer === LARGEST_OFFER && row.time3) need(countUpTo(counters, id, row.time3), Text.SOLD_OUT);
    pay(context, row[`cost${offer as 1 | 2 | 3}`]);
    taken[id] = sold;
    return { row: id, reward };
  },
});

// Rewards for answering surveys. `signs` stores which surveys the player has answered.

function surveyOf(value: string): { season?: number; actId?: number } {
  try {
    return JSON.parse(value) ?? {};
  } catch {
    refuse();
  }
}

onSign('diaocha', (value, context, signs) => {
  const { season, actId } = surveyOf(value);
  const surveys = runningActivities(context, ({ panelid }) => panelid === PanelManageIdx.ACTIVITY_DIAOCHA);
  const run = surveys.find(({ activityId, plan }) => activityId === actId && plan.id === season);
  need(run && isRunning(run, context.now), Text.IS_OVER);
  need(!signs[`diaocha${season}`], Text.CLAIMED);
  signs[`diaocha${season}`] = String(Math.floor(context.now));
  return setting(Setting.SURVEY_REWARD);
});

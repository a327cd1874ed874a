import { dayOfRun } from '../../src/core/day';
import type { SettingId } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { GOLD } from '../player/attributes';
import { need } from '../core/Refusal';
import { ITEM, pay } from '../player/rewards';
import { numberSetting } from '../core/tables';
import { rowsOf } from './schedule';
import { type Kind, OPEN, TAKEN } from './state';

/** Seconds after the beginning of a day in which clients may still show the day before. */
const GRACE_SECONDS = 5;

/** One reward for each day. Today's reward is free, a missed one costs gold. */
export const signDays = (price: SettingId): Kind => ({
  show: (_context, run, { taken }) => ({
    rows: Object.fromEntries(
      [...rowsOf(run, 'Signtime_1').values()].map(({ id, day }) => [day, { status: taken[id] ? TAKEN : OPEN }]),
    ),
  }),
  claim(context, run, { taken }, id) {
    const signDay = rowsOf(run, 'Signtime_1').get(String(id));
    const today = dayOfRun(run.start, context.now);
    need(signDay && !taken[id] && signDay.day <= today, Text.NOT_REACHED);
    const isMissed = signDay.day < dayOfRun(run.start, context.now - GRACE_SECONDS);
    if (isMissed) pay(context, `${ITEM}:${GOLD}:${numberSetting(price)}`);
    taken[id] = 1;
    return { row: id, reward: signDay.rewards };
  },
});

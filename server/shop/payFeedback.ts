import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { Text } from '../../src/core/texts';
import { type Run, rowsOf } from '../activities/schedule';
import { type RunProgress, onActivity } from '../activities/state';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { type Row, numberSetting } from '../core/tables';
import { paidSinceStart } from './offerRecords';

// Packs to choose from: each time a player has paid a certain amount of money, he chooses a pack. There are two kinds of
// packs, with amounts and limits of their own.

/**
 * The two kinds of packs. `amount` and `limit` are ids of settings: the money for each choice, and the most choices.
 * `counter` counts the choices that the player has made.
 */
const FEEDBACK = [
  { amount: 915032, limit: 915033, counter: 'curNum' },
  { amount: 930048, limit: 930049, counter: 'curNum1' },
] as const;

/** How many packs of a kind the player can still choose for the money that he has paid. */
function choicesLeft(context: Context, run: Run, progress: RunProgress, kind: number): number {
  const { amount, limit, counter } = FEEDBACK[kind];
  const paidChoices = Math.floor(paidSinceStart(context, run, progress) / numberSetting(amount));
  const earned = Math.min(paidChoices, numberSetting(limit));
  return Math.max(0, earned - (progress.counters[counter] ?? 0));
}

/**
 * The row with the present contents of all packs of a kind, which change from time to time. The last row stays valid.
 */
function currentContents({ now }: Context, run: Run, kind: number): Row<'PayFeedback'> | undefined {
  const secondsSinceStart = now - run.start;
  const contents = [...rowsOf(run, 'PayFeedback').values()].filter(({ c_tab }) => c_tab === kind);
  const isCurrent = ({ open, close: length }: Row<'PayFeedback'>) => {
    const hasNoEnd = length < 0;
    return secondsSinceStart >= open && (hasNoEnd || secondsSinceStart < open + length);
  };
  return contents.find(isCurrent) ?? contents.at(-1);
}

/** Packs of each kind. Those of the first kind have the ids 1 to 4, those of the second kind 5 to 8. */
const PACKS = 4;

onActivity(ACTIVITY_TAB.ACTIVITY_RECHARGE_FEEDBACK, {
  show: (context, run, progress) => ({
    counters: { curNum: progress.counters.curNum ?? 0, curNum1: progress.counters.curNum1 ?? 0 },
    texts: { value: String(paidSinceStart(context, run, progress)) },
  }),
  /** Gives the pack that the player has chosen. */
  claim(context, run, progress, id) {
    const kind = id > PACKS ? 1 : 0;
    const numberOfPack = id - kind * PACKS;
    const reward = currentContents(context, run, kind)?.[`rewards${numberOfPack}` as 'rewards1'];
    need(reward && choicesLeft(context, run, progress, kind) > 0, Text.NOT_REACHED);
    const { counter } = FEEDBACK[kind];
    progress.counters[counter] = (progress.counters[counter] ?? 0) + 1;
    return { row: id, reward };
  },
  /** For each choice that the player has not made, he gets the first pack of that kind. */
  owed(context, run, progress) {
    return FEEDBACK.flatMap((_settings, kind) => {
      const firstPack = 1 + kind * PACKS;
      const claimFirst = () => this.claim!(context, run, progress, firstPack).reward;
      return Array.from({ length: choicesLeft(context, run, progress, kind) }, claimFirst);
    });
  },
});

import { Text } from '../../src/core/texts';
import { splitList } from '../../src/core/splitList';
import type { Purchase } from '../shop/payments';
import { need } from '../core/Refusal';
import { row, type Row } from '../core/tables';
import { CLAIMABLE, type RunProgress, type Granted, OPEN, TAKEN } from './state';
import { translate } from '../core/translation';

/**
 * A pack that is paid for first and claimed afterwards. `rewards` may name boxes from which the player chooses:
 * "reward|box,box".
 */
export interface Pack {
  id: number;
  rechargeid: number;
  rewards: string;
  title?: string;
  limit?: number;
  /**
   * Whether the contents depend on the hero whom the activity features at the time. The player gets the contents from
   * the time of his order.
   */
  varies?: boolean;
}

export const paidKey = (id: number) => `paid_${id}`;

/** Whether a pack can be claimed, bought or neither, and how often it can still be bought. */
export function packState(
  { taken, counters }: RunProgress,
  { id, limit = 1 }: Pick<Pack, 'id' | 'limit'>,
): { status: number; leftnum: number } {
  const isPaid = (counters[paidKey(id)] ?? 0) > 0;
  const leftnum = limit - (taken[id] ?? 0) - Number(isPaid);
  if (isPaid) return { status: CLAIMABLE, leftnum };
  return { status: leftnum > 0 ? OPEN : TAKEN, leftnum };
}

/**
 * Sells a pack, which the player can claim when he has paid. `choices` are the rewards that he has chosen from its
 * boxes, one from each: "3:501:1,3:502:1".
 */
export function sellPack(
  progress: RunProgress,
  pack: Pack | undefined,
  product: Row<'RECHARGE'>,
  choices = '',
): Purchase {
  need(pack && pack.rechargeid === product.id && packState(progress, pack).status === OPEN, Text.SOLD_OUT);
  needChoices(pack, splitList(choices));
  // Contents that vary may have changed by the time the player pays. So the order saves the present ones.
  const contentsToSave = pack.varies ? pack.rewards : undefined;
  return {
    name: pack.title ?? translate('Pack'),
    holds: contentsToSave,
    /** Runs when the player has paid. `savedContents` are those of the order; undefined if they do not vary. */
    credit(_bought, savedContents) {
      progress.counters[paidKey(pack.id)] = 1;
      (progress.chosen ??= {})[pack.id] = savedContents ?? choices;
    },
  };
}

/** Refuses unless the player has chosen one reward from each box of the pack. */
function needChoices({ rewards }: Pack, choices: string[]): void {
  const boxIds = splitList(rewards.split('|')[1]);
  const boxes = boxIds.map((id) => splitList(row('CHOOSE_BOX', id)?.item));
  need(choices.length === boxes.length && boxes.every((box, i) => box.includes(choices[i])), Text.CHOOSE_FROM_BOXES);
}

/** Gives a pack that the player has paid for. */
export function claimPack(progress: RunProgress, pack: Pack | undefined): Granted {
  need(pack && progress.counters[paidKey(pack.id)], Text.NOT_REACHED);
  progress.counters[paidKey(pack.id)] = 0;
  progress.taken[pack.id] = (progress.taken[pack.id] ?? 0) + 1;
  const chosen = progress.chosen?.[pack.id];
  // For a pack with changing contents, `chosen` holds the whole contents from the time of the order.
  const fixed = pack.varies && chosen ? '' : pack.rewards.split('|')[0];
  return { row: pack.id, reward: [fixed, chosen].filter(Boolean).join(',') };
}

/** Gives all packs that are paid but not claimed, and returns their rewards. */
export const paidRewards = (progress: RunProgress, packs: Pack[]): string[] =>
  packs
    .filter((pack) => packState(progress, pack).status === CLAIMABLE)
    .map((pack) => claimPack(progress, pack).reward);

/** The player's choices in the format of the clients: "row_choices|row_choices". */
export const choiceText = ({ chosen = {} }: RunProgress): Record<string, string> => {
  const rewards = Object.entries(chosen).filter(([, choice]) => choice);
  return rewards.length ? { rewards: rewards.map((entry) => entry.join('_')).join('|') } : {};
};

import { splitList } from '../core/splitList';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { ComSlot } from '../ui/widgets/ComSlot';
import { CLAIMABLE, CLAIMED, WAITING } from './ActivityItemInfo';

/** One step of a reward track: a free reward, and a paid reward for players who have bought the track. */
interface TrackStep {
  title: string;
  free: string;
  paid: string;
  /** States of both rewards: 0 not reached or not bought, 1 can be claimed, 2 claimed. */
  freeStatus: number;
  paidStatus: number;
  claimFree(): void;
  claimPaid(): void;
  /** `refuseFree` and `refusePaid` show the player why a reward cannot be claimed yet. */
  refuseFree?(): void;
  refusePaid?(): void;
}

/** Draws a step of a reward track: the free reward above the paid ones. */
export function drawTrackStep(item: UiOf<'Activity/track_column'>, step: TrackStep): void {
  item.getChild('title').text = step.title;
  const [freeReward] = splitList(step.free);
  const freeSlot = item.getChild('com_free');
  freeSlot.visible = !!step.free;
  if (step.free) drawClaimable(freeSlot, freeReward, step.freeStatus, step.claimFree, step.refuseFree);
  const paidRewards = splitList(step.paid);
  const list = item.getChild('lst_paid');
  list.itemRenderer = (index: number, slot: UiComponent) =>
    drawClaimable(slot, paidRewards[index], step.paidStatus, step.claimPaid, step.refusePaid);
  list.numItems = paidRewards.length;
}

/**
 * Draws the icon of a reward. A tap claims the reward if possible, and otherwise describes it. `refuse` also says why
 * the reward cannot be claimed yet.
 */
export function drawClaimable(
  slot: UiComponent,
  reward: string,
  status: number,
  claim: () => void,
  refuse?: () => void,
): void {
  slot.offAll(slot);
  ComSlot.setComSlot(slot, reward)
    .setReceive(status === CLAIMED)
    .setOnClick(status !== CLAIMABLE);
  slot.showRedPoint(status === CLAIMABLE);
  if (status === CLAIMABLE) slot.onClick(slot, claim);
  else if (status === WAITING && refuse) slot.onClick(slot, refuse);
}

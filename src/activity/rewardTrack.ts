import { splitList } from '../core/splitList';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { ComSlot } from '../ui/widgets/ComSlot';
import { CLAIMABLE, CLAIMED } from './ActivityItemInfo';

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
  /** Shows the player why a reward cannot be claimed yet. */
  refuse?(isPaid: boolean): void;
}

export function drawTrackStep(item: UiOf<'Activity/track_column'>, step: TrackStep): void {
  item.getChild('title').text = step.title;
  const free = item.getChild('com_free');
  free.visible = !!step.free;
  const refuse = (isPaid: boolean) => step.refuse && (() => step.refuse!(isPaid));
  if (step.free) drawClaimable(free, splitList(step.free)[0], step.freeStatus, step.claimFree, refuse(false));
  const paid = splitList(step.paid);
  const list = item.getChild('lst_paid');
  list.itemRenderer = (index: number, slot: UiComponent) =>
    drawClaimable(slot, paid[index], step.paidStatus, step.claimPaid, refuse(true));
  list.numItems = paid.length;
}

/** Draws the icon of a reward. A tap claims the reward if possible, and otherwise describes it. */
export function drawClaimable(
  slot: UiComponent,
  entry: string,
  status: number,
  claim: () => void,
  refuse?: () => void,
): void {
  slot.offAll(slot);
  ComSlot.setComSlot(slot, entry)
    .setReceive(status === CLAIMED)
    .setOnClick(status !== CLAIMABLE);
  slot.showRedPoint(status === CLAIMABLE);
  const press = [refuse, claim][status];
  if (press) slot.onClick(slot, press);
}

import type { Messages } from '../generated/proto/messages';

export const WAITING = 0;
export const CLAIMABLE = 1;
export const CLAIMED = 2;

/** How far the player is with one row of an activity. */
export class ActivityItemInfo {
  /** 0 open, 1 can be claimed, 2 claimed or bought out. */
  status = WAITING;
  proc = '';
  totalproc = '';
  leftNum = 0;

  update({ status, proc, totalproc, leftnum }: Messages['ProtoActivity.ActivityProcInfo']): this {
    return Object.assign(this, { status, proc, totalproc, leftNum: leftnum });
  }
}

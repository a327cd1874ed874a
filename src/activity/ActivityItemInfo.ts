import type { Messages } from '../generated/proto/messages';

export const WAITING = 0;
export const CLAIMABLE = 1;
export const CLAIMED = 2;

/** The player's progress in one row of an activity. */
export class ActivityItemInfo {
  /** 0 not reached or still on sale, 1 can be claimed, 2 claimed or sold out. */
  status = WAITING;
  proc = '';
  totalproc = '';
  leftNum = 0;

  update({ status, proc, totalproc, leftnum }: Messages['ProtoActivity.ActivityProcInfo']): this {
    return Object.assign(this, { status, proc, totalproc, leftNum: leftnum });
  }
}

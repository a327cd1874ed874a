import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

export class PlayerHeadFrameItem {
  /** 0 locked, 1 can be activated, 2 owned. */
  nState = 0;
  /** The server time at which the frame expires, or 0 if it never expires. */
  nTime = 0;

  constructor(readonly nID: number) {}

  init(record: Messages['ProtoPlayer.PlayerTitle']): void {
    this.nState = record.state;
    this.nTime = num(record.endTime);
  }
}

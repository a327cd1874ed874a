import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

export enum FrameState {
  LOCKED = 0,
  CAN_ACTIVATE = 1,
  OWNED = 2,
}

export class PlayerHeadFrameItem {
  nState = FrameState.LOCKED;
  /** The server time at which the frame expires, or 0 if it never expires. */
  nTime = 0;

  constructor(readonly nID: number) {}

  init(record: Messages['ProtoPlayer.PlayerTitle']): void {
    this.nState = record.state;
    this.nTime = num(record.endTime);
  }
}

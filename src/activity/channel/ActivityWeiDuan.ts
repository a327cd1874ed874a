import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import type { ComPublicData } from '../../core/ComPublicData';
import { askHostPage } from '../../core/hostPage';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TAKEN } from '../../platform/giftStatus';
import { frameAddress } from '../../platform/openAddress';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ActivityWindow } from '../ActivityWindow';
import { activityRows, type ChannelActivity, type ChannelRow, claim } from './channelActivity';

/** Value of `type` for the row with the gift. */
const GIFT_ROW = 1;

/** Whether the player uses the platform's desktop program, and has claimed the gift for it. */
enum State {
  ELSEWHERE,
  CLAIMABLE,
  TAKEN,
}

/** A gift for playing in the platform's desktop program. */
export class ActivityWeiDuan extends ActivityWindow<'WeiDuan/WeiDuan'> {
  private row: ChannelRow | undefined;
  private state = State.ELSEWHERE;

  constructor() {
    super('WeiDuan/WeiDuan');
    this.view.getChild('btn_go').onClick(this, this.go);
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    if (!super.onDisplay(record)) return false;
    GameEventManager.on(GameEventType.RECHARGE_UPDATA, this, this.closeInterfaceAndRestore);
    return true;
  }

  /** Shows the gift. It can be claimed only in the desktop program; elsewhere, the button leads to that program. */
  refresh(activity: ChannelActivity): void {
    this.row = activityRows(activity).find((row) => Number(row.type) === GIFT_ROW);
    const isTaken = !!this.row && activity.mapItem.get(Number(this.row.id))?.status === TAKEN;
    const isInProgram = SysGameConfig.ISCANGETWEIDUAN;
    const stateInProgram = isTaken ? State.TAKEN : State.CLAIMABLE;
    this.state = isInProgram ? stateInProgram : State.ELSEWHERE;
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getActivityOpenBg2('weiduan.png');
    fillRewards(view.getChild('lst_item'), this.row?.rewards);
    view.setPage('c_state', this.state);
    view.getChild('btn_go').setPage('c_ani', this.state === State.ELSEWHERE);
  }

  /** Claims the gift, or opens the address of the desktop program. */
  private go(): void {
    if (this.state === State.CLAIMABLE && this.row) claim(this.binding.m_activityId, this.row.id);
    if (this.state !== State.ELSEWHERE) return;
    const address = frameAddress(askHostPage('hasMicro'));
    if (address) globalThis.location?.assign(address);
  }
}

import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ComPublicData } from '../../core/ComPublicData';
import { findActivity, markOpened } from './channelActivity';

const GIFT = 930047;
const BIND = '1';
const ASK = '2';

enum State {
  NOT_BOUND,
  CLAIMABLE,
  TAKEN,
}

/** A page of the activity window: one channel's gift for binding a phone. */
export class ActivityBindPhone extends Page<'Corvak/Com_phone_cv'> {
  private activityId = 0;

  constructor() {
    super('Corvak/Com_phone_cv');
    this.view.getChild('btn_go').onClick(this, this.go);
  }

  override onDisplay(record?: (ComPublicData & { defaultActID?: number }) | null): boolean {
    super.onDisplay(record);
    this.activityId = record?.defaultActID ?? 0;
    if (this.activityId) markOpened(this.activityId);
    this.view.getChild('lod_bgTab').url = ResConfig.getActivityOpenBg('corvak_phone');
    fillRewards(this.view.getChild('lst_item'), TemplateReader.getGameConfig(GIFT));
    GameEventManager.on(GameEventType.EVENT_BINDPHONE_STATE, this, this.refresh);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerBindPhoneRewardReq, this, this.refresh);
    ManageBasis.SdkProcess.chekSDKapi(ASK);
    this.refresh();
    return true;
  }

  private get state(): State {
    if (!ManageBasis.SdkProcess.bIsBindPhone) return State.NOT_BOUND;
    return ManageBasis.CharData.BindPhoneRewards ? State.TAKEN : State.CLAIMABLE;
  }

  private refresh(): void {
    this.view.setPage('c_tab', this.state);
    const activity = ManageBasis.CharData.BindPhoneRewards && findActivity(this.activityId);
    if (activity) activity.isShow = false;
  }

  private go(): void {
    if (this.state === State.NOT_BOUND) ManageBasis.SdkProcess.chekSDKapi(BIND);
    else if (this.state === State.CLAIMABLE)
      ManageBasis.PlayerLogic.sendPlayerBindPhoneRewardReq(String(TemplateReader.getGameConfig(GIFT)).split(','));
  }
}

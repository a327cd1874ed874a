import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';

// Arguments of `SdkProcess.chekSDKapi`
const BIND_PHONE = '1';
const REQUEST_STATE = '2';

/** State of the gift. The values are the pages of the controller `c_tab`. */
enum State {
  NOT_BOUND,
  CLAIMABLE,
  TAKEN,
}

/** Gift of one distribution channel for binding a phone number to the account. */
export class ActivityBindPhone extends ActivityPage<'Corvak/Com_phone_cv'> {
  constructor() {
    super('Corvak/Com_phone_cv');
    this.view.getChild('btn_go').onClick(this, this.go);
  }

  /** Shows the gift, and asks the app whether a phone number is bound. */
  override onDisplay(record: ActivityParam): boolean {
    this.view.getChild('lod_bgTab').url = ResConfig.getActivityOpenBg('corvak_phone');
    fillRewards(this.view.getChild('lst_item'), TemplateReader.getGameConfig(Setting.BOUND_PHONE_GIFT_OF_CORVAK));
    ManageBasis.SdkProcess.chekSDKapi(REQUEST_STATE);
    const isShown = super.onDisplay(record);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerBindPhoneRewardReq, this, () => this.binding.refreshView());
    // The app may reply when the gift is claimed and the activity hidden. `binding.refreshView` would then redraw nothing.
    GameEventManager.on(GameEventType.EVENT_BINDPHONE_STATE, this, this.showState);
    return isShown;
  }

  private get state(): State {
    if (!ManageBasis.SdkProcess.bIsBindPhone) return State.NOT_BOUND;
    return CharData.BindPhoneRewards ? State.TAKEN : State.CLAIMABLE;
  }

  private showState(): void {
    this.view.setPage('c_tab', this.state);
  }

  refresh(activity: ActivityInfo): void {
    this.showState();
    if (CharData.BindPhoneRewards) activity.isShow = false;
  }

  /** Lets the player bind his phone number in the app, or claims the gift for it. */
  private go(): void {
    if (this.state === State.NOT_BOUND) ManageBasis.SdkProcess.chekSDKapi(BIND_PHONE);
    else if (this.state === State.CLAIMABLE)
      ManageBasis.PlayerLogic.sendPlayerBindPhoneRewardReq(
        TemplateReader.getGameConfig(Setting.BOUND_PHONE_GIFT_OF_CORVAK).split(','),
      );
  }
}

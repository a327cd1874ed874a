import type { ComPublicData } from '../core/ComPublicData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { prompt } from '../core/prompt';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { QF_SdkProcess } from './QF_SdkProcess';

const BIND_FIRST_TEXT = 108550;
const COPIED_TEXT = 1133001;

/**
 * Gifts for following the official account and for binding a phone. Only the gift for binding a phone is claimed in
 * this window.
 */
export class FollowGifts extends QF_Window<'Activity/Com_name'> {
  constructor() {
    super('Activity/Com_name');
    this.view.getChild('btn_win').onClick(this, () => QF_SdkProcess.inst.checkIsBingdingPhone());
    this.view.getChild('btn_copy').onClick(this, this.copyName);
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    super.onDisplay(record);
    fillRewards(this.view.getChild('lst_quillo'), TemplateReader.getGameConfig(Setting.FOLLOW_GIFT));
    fillRewards(this.view.getChild('lst_tel'), TemplateReader.getGameConfig(Setting.BOUND_PHONE_GIFT));
    this.refresh();
    GameEventManager.on(GameEventType.EVENT_BINDPHONE_STATE, this, this.phoneAnswered);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerBindPhoneRewardReq, this, this.refresh);
    return true;
  }

  private refresh(): void {
    this.view.setPage('c_win', ManageBasis.CharData.BindPhoneRewards);
  }

  /** Called when the app has reported whether a phone is bound: claims the gift, or asks the player to bind one. */
  private phoneAnswered(): void {
    if (QF_SdkProcess.inst.bIsBindPhone)
      ManageBasis.PlayerLogic.sendPlayerBindPhoneRewardReq(
        TemplateReader.getGameConfig(Setting.BOUND_PHONE_GIFT).split(','),
      );
    else prompt(BIND_FIRST_TEXT);
  }

  private copyName(): void {
    prompt(COPIED_TEXT);
    QF_SdkProcess.inst.copyOfficialAccounts();
  }
}

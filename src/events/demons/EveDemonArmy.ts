import { GameEventManager } from '../../core/GameEventManager';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Proto } from '../../proto/Proto';
import { EveDemonArmyData } from '../EveDemonArmyData';
import { EventPage } from '../EventPage';
import type { EventRecord } from '../eventRows';

const { API } = Proto;

/** Page of the event dialog: the demon army. */
export class EveDemonArmy extends EventPage<'AcEvent/Com_dragon'> {
  constructor() {
    super('AcEvent/Com_dragon');
    const { view } = this;
    view.getChild('lod_pic').url = ResConfig.EVE_DEMON_ARMY;
    view.getChild('btn_go').onClick(this, () => openPanel(PanelManageIdx.DEMON_ARMY));
    view.getChild('btn_help').onClick(this, () => openPanel(PanelManageIdx.DEMON_ARMY_DESCRIPTIONWINDOW));
  }

  /** Keeps the red dot up to date. The dot means that the player can attack the army or claim a reward. */
  override onDisplay(record?: EventRecord): boolean {
    super.onDisplay(record);
    for (const code of [
      API.ProtoCampaign_CampaignTogetherBuyPurchaseReq,
      API.ProtoCampaign_CampaignGetBuyCountReq,
      API.ProtoWorldBoss_DemonArmyTrialInfoReq,
      API.ProtoWorldBoss_DemonArmyTrialRewardReq,
    ])
      GameEventManager.onMsg(code, this, this.update);
    return true;
  }

  protected update(): void {
    this.view.getChild('btn_go').showRedPoint(EveDemonArmyData.inst.isShowRedPoint());
  }
}

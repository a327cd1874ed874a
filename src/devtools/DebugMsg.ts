import { BattleConfig } from '../battle/sim/BattleConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import type { UiOf } from '../engine/ui/UiComponent';
import { BuildData } from '../home/BuildData';
import { ManorLogic } from '../home/ManorLogic';
import { Proto, type Reply } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { DEBUG_ACTIONS, type DebugAction } from './debugActions';
import { testOutPutHeroSkills } from './skillDump';

const { API } = Proto;
/** Maximum number of item ids in a range "from … to …" for which the panel requests items. */
const MOST_GRANTS = 1000;

type Child = UiOf<'Common/DebugMsg'>;
type Name = Parameters<Child['getChild']>[0];

/**
 * Development panel that changes a running game. Only development builds contain it, and only development servers
 * accept its requests.
 */
export class DebugMsg extends QF_Window<'Common/DebugMsg'> {
  static _inst: DebugMsg | null = null;
  static readonly m_aryMsgData = DEBUG_ACTIONS;
  static readonly testOutPutHeroSkills = testOutPutHeroSkills;

  constructor() {
    super('Common/DebugMsg');
    DebugMsg._inst = this;
    this.bindRequests();
    this.bindTools();
    this.bindSwitches();
    const list = this.view.getChild('lst_msg');
    list.setRenderer(this, this.drawAction);
    list.numItems = DebugMsg.m_aryMsgData.length;
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.on(GameEventType.DEBUG_MSG_PLAYER_CLONE, this, (passport: string) =>
      Object.assign(this.view.getChild('text_copy'), { text: passport }),
    );
    hostPage.testOutPutHeroSkills = testOutPutHeroSkills;
    return true;
  }

  /**
   * Whether the world map hides the power of the enemies in later cities, as in the published game. The button
   * `btn_battle_power` shows it.
   */
  static getWmapPowerShow(): boolean {
    return !DebugMsg._inst?.view.getChild('btn_battle_power').selected;
  }

  static sendPlayerClone(): void {
    Requests.send(API.ProtoPlayer_PlayerCloneReq);
  }

  static recvPlayerClone({ passport }: Reply<'ProtoPlayer_PlayerCloneReq'>): void {
    GameEventManager.event(GameEventType.DEBUG_MSG_PLAYER_CLONE, passport);
  }

  /** Requests the campaign's stages again after the server has opened some for a test. */
  static WMapCheckpointOk(): void {
    Requests.send(API.ProtoInstance_InstanceGetInstInfoReq);
  }

  static recvNULL(): void {}

  private valueIn(name: Name): string {
    return (this.view.getChild(name) as { text: string }).text ?? '';
  }

  private number(name: Name): number {
    return Number(this.valueIn(name).trim()) || 0;
  }

  private bindRequests(): void {
    const on = (name: Name, send: () => unknown) => this.view.getChild(name).onClick(this, () => void send());
    const n = (name: Name) => this.number(name);
    on('btn_type1_add_item', () => grant(n('text_type1_item_id'), n('text_type1_item_value')));
    on('btn_type2_add_item', () => {
      const first = n('text_type2_item_id1');
      const last = n('text_type2_item_id2');
      for (let id = first; id <= Math.min(last, first + MOST_GRANTS - 1); id++) grant(id, n('text_type2_item_value'));
    });
    on('btn_delete_item', () => Requests.send(API.ProtoItem_ItemGmDelItemReq, { itemId: n('text_delete_id') }));
    on('btn_player_lv', () => Requests.send(API.ProtoPlayer_PlayerGmChargeLvReq, { lv: n('text_player_lv') }));
    on('btn_copy', DebugMsg.sendPlayerClone);
    on('btn_bz', () =>
      Requests.send(API.ProtoFactionKingTreasure_FactionKingTreasureSetFactionKingTreasureTimeReq, {
        treasureOpenTime: n('text_bz'),
        treasureLimitTime: n('text_bz2'),
      }),
    );
    on('btn_player_uid', () =>
      Requests.send(API.ProtoPlayer_PlayerGetPassportReq, { playerUid: BigInt(n('text_player_uid')) }),
    );
    on('btn_build_lv', () => this.setBuilding(n('text_build_id'), n('text_build_lv')));
    on('btn_act_type', () => Requests.send(API.ProtoPlayer_PlayerModifyDataReq, { type: n('text_act_type') }));
    on('btn_WMap', () =>
      Requests.send(API.ProtoCampaign_CampaignOpenCityTestReq, {
        cityId: n('text_WMap_City_id'),
        index: n('text_WMap_Checkpoint_id'),
      }),
    );
    on('btn_WMap_Change', () =>
      Requests.send(API.ProtoCityWar_CityWarTestChangeCityOwnerReq, { cityId: n('text_WMap_ChangeCity_id') }),
    );
    on('btn_Send_Emanl', () =>
      Requests.send(API.ProtoMail_MailGMAddSysMailReq, { rewardStr: this.valueIn('text_Send_Email_Str') }),
    );
    on('btn_Player_Monitor', () =>
      Requests.send(API.ProtoPlayer_PlayerMonitoringInterfacesReq, { isStart: n('text_Player_Monitor') }),
    );
    on('btn_setMission', () =>
      Requests.send(API.ProtoMission_MissionGMModifyGuideMissionReq, { gp: n('text_gpMission') }),
    );
    on('btn_clearArena', () => Requests.send(API.ProtoCampaign_CampaignArenaDeleteAllDataReq));
    on('btn_zczl', () =>
      Requests.send(API.ProtoQinHuangTreasure_TreasureSetTreasureOccupySpaceInfoReq, {
        x: n('text_zczl'),
        y: n('text_zczl2'),
      }),
    );
  }

  private bindTools(): void {
    const { view } = this;
    const on = (name: Name, run: () => unknown) => view.getChild(name).onClick(this, () => void run());
    on('btn_battletest', () => openPanel(PanelManageIdx.BATTLE_TEST));
    on('btn_hero_show', () => openPanel(PanelManageIdx.COMMON_HERO_SHOW, { heroID: this.number('text_hero_show') }));
    on('btn_playGuide', () => ManageBasis.GuideMain?.RunGuide(this.number('text_playGuide')));
    on('btn_loginOut', () => {
      GameEventManager.event(GameEventType.GUIDE_OVER);
      ManageBasis.SceneManage.changeScene(SceneType.LOGIN);
    });
    on('btn_tz', () => ManageBasis.PanelManage.Jump(this.valueIn('text_tz'), this.valueIn('text_tz2'), this));
  }

  private bindSwitches(): void {
    const bind = (name: Name, isOn: boolean, set: (isOn: boolean) => void) => {
      const button = this.view.getChild(name) as { selected: boolean } & ReturnType<Child['getChild']>;
      button.selected = isOn;
      button.onClick(this, () => set(button.selected));
    };
    bind('btn_battle_test', !!hostPage.testBat10, (isOn) => (hostPage.testBat10 = isOn));
    bind('btn_battle_pde', BattleConfig.BATTLE_MUST_WIN, (isOn) => (BattleConfig.BATTLE_MUST_WIN = isOn));
    bind('btn_battle_showlabel', BattleConfig.BUFF_DISPLAY, (isOn) => (BattleConfig.BUFF_DISPLAY = isOn));
    bind('btn_battle_showeff', BattleConfig.EFF_DISPLAY, (isOn) => (BattleConfig.EFF_DISPLAY = isOn));
    bind('btn_RMap_debug', SysGameConfig.MAP_SHOW_DEBUG_INFO, (isOn) => (SysGameConfig.MAP_SHOW_DEBUG_INFO = isOn));
  }

  private drawAction(index: number, item: UiOf<'Common/DebugMsg.lst_msg_item'>): void {
    const action: DebugAction = DebugMsg.m_aryMsgData[index];
    const label = item.getChild('text_des');
    label.text = `${action.says} ${action.msgReanme}`;
    const scale = action.msgType === '副本设置关卡' ? 0.6 : 1;
    label.setScale(scale, scale);
    item.offAll(this);
    item.onClick(this, () => void action.run?.(this.valueIn('text_public')));
  }

  private setBuilding(buildId: number, level: number): void {
    const land = BuildData.getBuildInfoByBuildID(buildId);
    if (!land) return;
    Requests.send(API.ProtoManor_ManorSetBuildLvReq, { buildId, level, manorId: land.landID });
    ManorLogic.sendgetOneBuildInfo({ landID: land.landID });
  }
}

function grant(itemId: number, num: number): void {
  Requests.send(API.ProtoItem_ItemGmAddItemReq, { itemId, num });
}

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
/** The action of `DEBUG_ACTIONS` that sets the stage which the player has reached in an instance. */
const SET_INSTANCE_STAGE = '副本设置关卡';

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
    this.bindItemRequests();
    this.bindPlayerRequests();
    this.bindWorldRequests();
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

  /** Returns the text that is typed into an input field. */
  private textIn(name: Name): string {
    return (this.view.getChild(name) as { text: string }).text ?? '';
  }

  private numberIn(name: Name): number {
    return Number(this.textIn(name).trim()) || 0;
  }

  /** Calls `run` when the button `name` is tapped. */
  private onTap(name: Name, run: () => unknown): void {
    this.view.getChild(name).onClick(this, () => void run());
  }

  /** Buttons that give the player items, take them away, or pay him a reward by mail. */
  private bindItemRequests(): void {
    const numberIn = (name: Name) => this.numberIn(name);
    this.onTap('btn_type1_add_item', () => grant(numberIn('text_type1_item_id'), numberIn('text_type1_item_value')));
    this.onTap('btn_type2_add_item', () => {
      const first = numberIn('text_type2_item_id1');
      const last = Math.min(numberIn('text_type2_item_id2'), first + MOST_GRANTS - 1);
      for (let id = first; id <= last; id++) grant(id, numberIn('text_type2_item_value'));
    });
    this.onTap('btn_delete_item', () =>
      Requests.send(API.ProtoItem_ItemGmDelItemReq, { itemId: numberIn('text_delete_id') }),
    );
    this.onTap('btn_Send_Emanl', () =>
      Requests.send(API.ProtoMail_MailGMAddSysMailReq, { rewardStr: this.textIn('text_Send_Email_Str') }),
    );
  }

  /** Buttons that change the player: his level, buildings, tutorial and account. */
  private bindPlayerRequests(): void {
    const numberIn = (name: Name) => this.numberIn(name);
    this.onTap('btn_player_lv', () =>
      Requests.send(API.ProtoPlayer_PlayerGmChargeLvReq, { lv: numberIn('text_player_lv') }),
    );
    this.onTap('btn_copy', DebugMsg.sendPlayerClone);
    this.onTap('btn_player_uid', () =>
      Requests.send(API.ProtoPlayer_PlayerGetPassportReq, { playerUid: BigInt(numberIn('text_player_uid')) }),
    );
    this.onTap('btn_build_lv', () => this.setBuilding(numberIn('text_build_id'), numberIn('text_build_lv')));
    this.onTap('btn_act_type', () =>
      Requests.send(API.ProtoPlayer_PlayerModifyDataReq, { type: numberIn('text_act_type') }),
    );
    this.onTap('btn_Player_Monitor', () =>
      Requests.send(API.ProtoPlayer_PlayerMonitoringInterfacesReq, { isStart: numberIn('text_Player_Monitor') }),
    );
    this.onTap('btn_setMission', () =>
      Requests.send(API.ProtoMission_MissionGMModifyGuideMissionReq, { gp: numberIn('text_gpMission') }),
    );
  }

  /** Buttons that change the world: its cities, the field map, the kingdom treasure and the arena. */
  private bindWorldRequests(): void {
    const numberIn = (name: Name) => this.numberIn(name);
    this.onTap('btn_bz', () => setTreasureTimes(numberIn('text_bz'), numberIn('text_bz2')));
    this.onTap('btn_zczl', () => occupyTreasurePlace(numberIn('text_zczl'), numberIn('text_zczl2')));
    this.onTap('btn_WMap', () =>
      Requests.send(API.ProtoCampaign_CampaignOpenCityTestReq, {
        cityId: numberIn('text_WMap_City_id'),
        index: numberIn('text_WMap_Checkpoint_id'),
      }),
    );
    this.onTap('btn_WMap_Change', () =>
      Requests.send(API.ProtoCityWar_CityWarTestChangeCityOwnerReq, { cityId: numberIn('text_WMap_ChangeCity_id') }),
    );
    this.onTap('btn_clearArena', () => Requests.send(API.ProtoCampaign_CampaignArenaDeleteAllDataReq));
  }

  /** Buttons that change nothing on the server: they open panels, run tutorial lessons or log out. */
  private bindTools(): void {
    this.onTap('btn_battletest', () => openPanel(PanelManageIdx.BATTLE_TEST));
    this.onTap('btn_hero_show', () =>
      openPanel(PanelManageIdx.COMMON_HERO_SHOW, { heroID: this.numberIn('text_hero_show') }),
    );
    this.onTap('btn_playGuide', () => ManageBasis.GuideMain?.RunGuide(this.numberIn('text_playGuide')));
    this.onTap('btn_loginOut', () => {
      GameEventManager.event(GameEventType.GUIDE_OVER);
      ManageBasis.SceneManage.changeScene(SceneType.LOGIN);
    });
    this.onTap('btn_tz', () => ManageBasis.PanelManage.Jump(this.textIn('text_tz'), this.textIn('text_tz2'), this));
  }

  /** Buttons that turn something on and off. They show the current state when the panel opens. */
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

  /** Draws one of the actions of `DEBUG_ACTIONS`. A tap runs it with the text of the panel's input field. */
  private drawAction(index: number, item: UiOf<'Common/DebugMsg.lst_msg_item'>): void {
    const action: DebugAction = DebugMsg.m_aryMsgData[index];
    const label = item.getChild('text_des');
    label.text = `${action.says} ${action.msgReanme}`;
    // The label lists all instances, so it is written smaller.
    const scale = action.msgType === SET_INSTANCE_STAGE ? 0.6 : 1;
    label.setScale(scale, scale);
    item.offAll(this);
    item.onClick(this, () => void action.run?.(this.textIn('text_public')));
  }

  /** Sets the level of a building and then requests the player's city again, to show it. */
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

/** Starts the king's treasure again. `treasureLimitTime` is the latest time at which the king can open it. */
function setTreasureTimes(treasureOpenTime: number, treasureLimitTime: number): void {
  Requests.send(API.ProtoFactionKingTreasure_FactionKingTreasureSetFactionKingTreasureTimeReq, {
    treasureOpenTime,
    treasureLimitTime,
  });
}

/** Gives the player a place on the treasure map. */
function occupyTreasurePlace(x: number, y: number): void {
  Requests.send(API.ProtoQinHuangTreasure_TreasureSetTreasureOccupySpaceInfoReq, { x, y });
}

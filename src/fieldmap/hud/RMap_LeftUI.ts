import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { timer } from '../../engine/Timers';
import type { UiObject } from '../../engine/ui/UiObject';
import { Proto } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { Page } from '../../ui/framework/Page';
import { ResouMapData } from '../ResouMapData';
import { MapSlide } from './MapSlide';
import { RMap_BossUI } from './RMap_BossUI';
import { EscortList } from './EscortList';
import { FeatureList } from './FeatureList';
import { GrailList } from './GrailList';
import { MonsterList } from './MonsterList';
import { type NamedRect, rectOf } from './rectOf';

// The left part of the interface of the field maps. It contains a list of map features, such as mail, search and small
// map, and lists of things that are on the map now: treasures, summoned monsters, the player's carts, or the grails of
// the king war. `onDisplay` draws them, and the events in `listenForChanges` update them.
//
// The whole interface slides off the screen while the player moves the map (`MapSlide`). While he chooses plots to give
// up (`openOccupied`), only the plots and the buttons for this remain.

const { API } = Proto;
const REFRESH_MS = 200;
/** Pages of the controller `c_scene`. */
enum Mode {
  TREASURE_MAP,
  KING_WAR,
  GIVING_UP_PLOTS,
}

/** Groups of the main interface that are hidden while the player gives up plots. */
const HIDDEN_GROUPS = [
  'gro_chat',
  'com_player_head',
  'gro_mission',
  'gro_rmap_up',
  'lst_mission',
  'lst_Condition',
  'gro_menu_down',
];

/** Left part of the interface of the field maps. */
export class RMap_LeftUI extends Page<'MainInterface/MainInterface_RMapLeft'> {
  static inst: RMap_LeftUI | null = null;

  /** Slides the whole interface off the screen while the player moves the map. */
  readonly slide = new MapSlide(this.view);
  readonly m_ButtArr = [this.view.getChild('btn_kingtip')];
  readonly m_BossUI = new RMap_BossUI(this.view.getChild('com_zcBoss'), () => this.UpDate());
  private readonly features = new FeatureList(this.view.getChild('com_function'), () => this.openOccupied());
  private readonly monsters = new MonsterList(this.view.getChild('com_zcBoss').getChild('lst_monster'));
  private readonly grails = new GrailList(this.view.getChild('lst_shengbei'));
  private readonly escorts = new EscortList(this.view.getChild('list_express'));

  constructor() {
    super('MainInterface/MainInterface_RMapLeft');
    RMap_LeftUI.inst ??= this;
    const { view } = this;
    view.getChild('btn_kingtip').onClick(this, () => openPanel(P.HMAP_KINGWARTIP));
    view.getChild('btn_close').onClick(this, this.CloseOccupied);
    view.getChild('btn_save').onClick(this, this.saveOccupied);
    view.getChild('btn_tip').onClick(this, () => openPanel(P.RMAP_PLAY_TIPS2));
  }

  private get isTreasureMap(): boolean {
    return ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP;
  }

  /** Shows the lists of the current map and keeps them up to date. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.view.setPage('c_scene', this.isTreasureMap ? Mode.TREASURE_MAP : Mode.KING_WAR);
    this.view.setPage('c_season', CrossServerLogic.inst.isCrossService());
    // `UpDate` lists the map features, and `MonsterListUpData` what is on the map.
    this.UpDate();
    timer.frameOnce(1, this, this.UpDate);
    this.listenForChanges();
    timer.loop(REFRESH_MS, this, this.MonsterListUpData);
    this.MonsterListUpData();
    return true;
  }

  /** Draws the lists again when their contents change. */
  private listenForChanges(): void {
    for (const type of [E.MAIL_UPDATE, E.ACTIVITY_UPDATE, E.PLAYER_ATTR_UPDATE])
      GameEventManager.on(type, this, this.UpDate);
    GameEventManager.onMsg(API.ProtoFaction_FactionGetMaxPowerFactionLeaderReq, this, this.UpDate);
    if (!this.isTreasureMap) {
      GameEventManager.on(E.HMAP_GRAIL_MARCHING_UPDATE, this, this.MonsterUpData);
      GameEventManager.on(E.HMAP_GRAIL_UPDATE, this, this.MonsterUpData);
      return;
    }

    const {
      ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq: TREASURE_OPENED,
      ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq: SPECIAL_ELEMENTS,
      ProtoGroups_GroupsUpdateAutoInfoReq: GATHERING_ORDERED,
      ProtoGroups_GroupsReceiveAutoGroupAwardReq: REWARDS_CLAIMED,
      ProtoGroups_GroupsGetAllGroupsReq: GROUPS,
    } = API;
    this.m_BossUI.onDisplay();
    for (const type of [E.REFRESH_MONSTER, E.PALACE_TREASURE_UPDATA, E.PALACE_TREASURE_DELETE])
      GameEventManager.on(type, this, this.MonsterUpData);
    GameEventManager.onMsg(TREASURE_OPENED, this, this.MonsterUpData);
    GameEventManager.onMsg(SPECIAL_ELEMENTS, this, this.MonsterUpData);
    for (const type of [E.PLAYERGROUPS_UPDATE, E.EVENT_UPDATE_FORCE_BUTTON])
      GameEventManager.on(type, this, this.groupsChanged);
    for (const code of [GATHERING_ORDERED, REWARDS_CLAIMED, GROUPS])
      GameEventManager.onMsg(code, this, this.groupsChanged);
    GameEventManager.on(E.RMAP_OCCUPIED_ADANDON_UPDATA, this, this.ShowOccupiedDesc);
  }

  override onHide(): void {
    super.onHide();
    this.slide.stop();
    this.m_BossUI.onHide();
  }

  override onDestroy(): void {
    super.onDestroy();
    this.onHide();
    if (RMap_LeftUI.inst === this) RMap_LeftUI.inst = null;
  }

  /** Updates the list of map features. */
  UpDate(): void {
    this.features.update(this.isTreasureMap);
  }

  private groupsChanged(): void {
    this.features.groupsChanged();
  }

  /** Lists the treasures and summoned monsters of the treasure map, or the grails of the king war. */
  MonsterUpData(): void {
    const { list: monsters } = this.monsters;
    const { list: grails } = this.grails;
    const rowsBefore = monsters.numItems + grails.numItems;
    if (this.isTreasureMap) {
      this.monsters.update();
      grails.numItems = 0;
    } else {
      this.grails.update();
      monsters.numItems = 0;
    }
    // The arrow to the start area avoids the places that the interface covers.
    const hasOtherSize = monsters.numItems + grails.numItems !== rowsBefore;
    if (hasOtherSize) GameEventManager.event(E.RMAP_CHANGE_UI);
  }

  /** Updates the countdowns in all lists, and adds or removes rows. Called several times a second. */
  MonsterListUpData(): void {
    this.MonsterUpData();
    this.escorts.update();
    this.features.redraw();
  }

  // Giving up plots

  private openOccupied(): void {
    this.view.setPage('c_scene', Mode.GIVING_UP_PLOTS);
    this.setPlotMode(true);
    this.ShowOccupiedDesc();
  }

  CloseOccupied(): void {
    this.view.setPage('c_scene', Mode.TREASURE_MAP);
    this.setPlotMode(false);
  }

  /** Hides everything but the plots while the player chooses which of them to give up, or shows it again. */
  private setPlotMode(on: boolean): void {
    for (const group of HIDDEN_GROUPS) GameEventManager.event(E.MAIN_INTERFACE_GROUP_VISIBLE, [group, !on]);
    ResouMapData.TiledResInt?.setAbandonOccupied(on);
    for (const panel of [P.MAIN_RESSHOW, P.RMAP_MARCHING_PANEL] as const) {
      if (on) ManageBasis.PanelManage.hidePanel(panel);
      else openPanel(panel);
    }
    GameEventManager.event(E.RMAP_CHANGE_UI);
  }

  /** Shows how many plots the player's server will have left. `kept` is below 0 if no plot is marked yet. */
  ShowOccupiedDesc(kept = -1): void {
    const ownPlots = ResouMapData.getServiceOccupiedNum(CrossServerLogic.inst.getOwnServiceID());
    this.view.getChild('text_desc').text = `${kept < 0 ? ownPlots : kept}/${ownPlots}`;
  }

  /** Gives up the marked plots. */
  private saveOccupied(): void {
    ResouMapData.TiledResInt?.OccupiedAreaLayer?.SaveOccupied(() => this.CloseOccupied());
  }

  // Positions of this interface, for other classes

  /** The areas on the stage that the parts of this interface cover. */
  getRect(): NamedRect[] {
    return [
      ...rectOf('MonsterList', this.monsters.list),
      ...rectOf('GrailList', this.grails.list),
      ...rectOf('EscortList', this.escorts.list),
      ...rectOf('FunctionList', this.features.list),
      ...this.m_ButtArr.flatMap((button) => rectOf(button.name, button)),
      ...this.m_BossUI.getRect(),
    ];
  }

  /**
   * A part of this interface by name, for example to point at it in the tutorial. Rows of the list of map features have
   * names too.
   */
  getBtn(name: string): UiObject | null {
    const row = this.features.rowNamed(name);
    return row === undefined ? this.view.findChild(name) : row;
  }
}

import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { timer } from '../../engine/Timers';
import type { UiObject } from '../../engine/ui/UiObject';
import { Proto } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { Page } from '../../ui/framework/Page';
import { MapSlide } from './MapSlide';
import { RMap_BossUI } from './RMap_BossUI';
import { EscortList } from './EscortList';
import { GivingUpPlots, LeftPage } from './GivingUpPlots';
import { FeatureList } from './FeatureList';
import { GrailList } from './GrailList';
import { MonsterList } from './MonsterList';
import { type NamedRect, rectOf } from './rectOf';

// The left part of the interface of the field maps has two kinds of lists:
// - Map features, such as mail, search and small map (`features`). `UpDate` lists those that the player has now.
// - Things that are on the map now: treasures and summoned monsters (`monsters`) or the grails of the king war (`grails`),
//   and the player's carts (`escorts`). `MonsterUpData` lists the first two, and `MonsterListUpData` all of them.
//
// The whole interface slides off the screen while the player moves the map (`MapSlide`).

const { API } = Proto;
const REFRESH_MS = 200;

/** Left part of the interface of the field maps. */
export class RMap_LeftUI extends Page<'MainInterface/MainInterface_RMapLeft'> {
  static inst: RMap_LeftUI | null = null;

  /** Slides the whole interface off the screen while the player moves the map. */
  readonly slide = new MapSlide(this.view);
  readonly m_ButtArr = [this.view.getChild('btn_kingtip')];
  readonly m_BossUI = new RMap_BossUI(this.view.getChild('com_zcBoss'), () => this.UpDate());
  private readonly plots = new GivingUpPlots(this.view);
  private readonly features = new FeatureList(this.view.getChild('com_function'), () => this.plots.open());
  private readonly monsters = new MonsterList(this.view.getChild('com_zcBoss').getChild('lst_monster'));
  private readonly grails = new GrailList(this.view.getChild('lst_shengbei'));
  private readonly escorts = new EscortList(this.view.getChild('list_express'));

  constructor() {
    super('MainInterface/MainInterface_RMapLeft');
    RMap_LeftUI.inst ??= this;
    this.view.getChild('btn_kingtip').onClick(this, () => openPanel(P.HMAP_KINGWARTIP));
  }

  private get isTreasureMap(): boolean {
    return ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP;
  }

  /** Shows the lists of the current map and keeps them up to date. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.view.setPage('c_scene', this.isTreasureMap ? LeftPage.TREASURE_MAP : LeftPage.KING_WAR);
    this.view.setPage('c_season', CrossServerLogic.inst.isCrossService());
    this.UpDate();
    // The map is still being opened in this frame, which can add features.
    timer.frameOnce(1, this, this.UpDate);
    this.listenForChanges();
    timer.loop(REFRESH_MS, this, this.MonsterListUpData);
    this.MonsterListUpData();
    return true;
  }

  private listenForChanges(): void {
    // Changes of the map features.
    for (const type of [E.MAIL_UPDATE, E.ACTIVITY_UPDATE, E.PLAYER_ATTR_UPDATE])
      GameEventManager.on(type, this, this.UpDate);
    GameEventManager.onMsg(API.ProtoFaction_FactionGetMaxPowerFactionLeaderReq, this, this.UpDate);
    if (!this.isTreasureMap) {
      for (const type of [E.HMAP_GRAIL_MARCHING_UPDATE, E.HMAP_GRAIL_UPDATE])
        GameEventManager.on(type, this, this.MonsterUpData);
      return;
    }

    this.m_BossUI.onDisplay();
    this.plots.listen();
    // Changes of the treasures and summoned monsters.
    for (const type of [E.REFRESH_MONSTER, E.PALACE_TREASURE_UPDATA, E.PALACE_TREASURE_DELETE])
      GameEventManager.on(type, this, this.MonsterUpData);
    for (const message of [
      API.ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq,
      API.ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq,
    ])
      GameEventManager.onMsg(message, this, this.MonsterUpData);
    // Changes of the player's troop groups, which can gather automatically.
    for (const type of [E.PLAYERGROUPS_UPDATE, E.EVENT_UPDATE_FORCE_BUTTON])
      GameEventManager.on(type, this, this.groupsChanged);
    for (const message of [
      API.ProtoGroups_GroupsUpdateAutoInfoReq,
      API.ProtoGroups_GroupsReceiveAutoGroupAwardReq,
      API.ProtoGroups_GroupsGetAllGroupsReq,
    ])
      GameEventManager.onMsg(message, this, this.groupsChanged);
  }

  override onHide(): void {
    super.onHide();
    this.slide.stop();
    this.m_BossUI.onHide();
    this.plots.stopListening();
  }

  override onDestroy(): void {
    super.onDestroy();
    this.onHide();
    if (RMap_LeftUI.inst === this) RMap_LeftUI.inst = null;
  }

  /** Lists the map features that the player has now. */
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

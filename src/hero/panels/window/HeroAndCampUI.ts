import { ComFunConfig } from '../../../core/ComFunConfig';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { GameLocalStorage } from '../../../core/GameLocalStorage';
import { guideDone } from '../../../core/guide';
import { ManageBasis } from '../../../core/ManageBasis';
import { numberSetting } from '../../../core/numberSetting';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { Requests } from '../../../core/Requests';
import { Setting } from '../../../core/settings';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { SoundType } from '../../../core/SoundType';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import { timer } from '../../../engine/Timers';
import type { UiObject } from '../../../engine/ui/UiObject';
import { CharData } from '../../../player/CharData';
import { PlayerLogic } from '../../../player/PlayerLogic';
import { Proto } from '../../../proto/Proto';
import { QF_Dialog } from '../../../ui/framework/QF_Dialog';
import { QF_SoundManager } from '../../../ui/framework/QF_SoundManager';
import { CommonLabelController } from '../../../ui/widgets/CommonLabelController';
import { TextPrompt } from '../../../ui/widgets/TextPrompt';
import { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import { PictureBookLogic } from '../../pictures/PictureBookLogic';
import { type HeroPage, heroPages, type TroopPage, troopPages } from '../pages';
import type { PageHost } from '../shared/UnitPage';
import { findHeroArray, firstUnit, getFiveHero, getSameJobHero } from './firstUnit';
import { HeroAndCampUIData } from './HeroAndCampUIData';
import { HeroUI_Label } from './HeroUI_Label';
import { HeroUI_SkillCombine } from './HeroUI_SkillCombine';
import { activate, askRebirth, suiNum } from './recruiting';
import { EVENTS, REPLIES, type Route } from './routing';
import { showNewStar } from './troopStar';
import { UnitBodies } from './UnitBodies';
import { getIconRed, canImproveTroops, needsTroops } from './unitIcon';
import type { Kind, MissingHero, Mode, Unit, UnitList } from './unitList';
import { UnitPicker } from './UnitPicker';
import { drawHeroTab, drawTroopTab, type UnitTab } from './unitTab';
import { MessageBoxKind } from '../../../core/MessageBoxKind';
import { WarGodRequest } from '../../../player/WarGodRequest';

const { API } = Proto;

const NEEDS_TROOPS_TEXT = 201212;
const POWER_DELAY_MS = 100;
const PAGE_SLIDE_MS = 300;
const POWER_PLACEHOLDER = '2,222';
const TROOP_PHANTOM_TAB = 4;
const STAR_TAB = { hero: FunctionManageIdx.HERO_ASCEND_STAR, troop: 1 };
const OPENED_UNION_KEY = 'local';
const ARROWS = ['font_btn', 'next_btn'];
/** Vertical offset of an arrow's red dot. The arrow picture is smaller than its button. */
const ARROW_DOT_Y = 14;

/** The window that shows and trains heroes and troop types: an overview, and one page for each way to train them. */
export class HeroAndCampUI extends QF_Dialog<'Hero3/HeroUI'> implements PageHost {
  static _inst: HeroAndCampUI | null = null;

  showType = 0;
  /** If true, `changePage` opens the star page, whatever tab it is asked for. */
  isUpStar = false;
  bindArmyID = 0;
  tabNumData: number[] = [];
  onShowHeroData: Unit | undefined;
  _CurrSelectPart: HeroPage | TroopPage | null = null;
  readonly SelectPartIns = new Map<number, HeroPage>();
  readonly SelectCampIns = new Map<number, TroopPage>();
  heroTransData = new HeroAndCampUIData();
  templateHeroStrength = 0;
  lastProp: Record<string, number> = {};

  /** Shows name, level and attributes of the selected hero or troop type. */
  private readonly object_1 = new HeroUI_Label();
  /** Shows the skills of the selected hero or troop type. */
  private readonly object_2 = new HeroUI_SkillCombine();
  private readonly bodies: UnitBodies;
  /** Children of the window that ignore taps while the next hero or troop type slides in. */
  private readonly frozenChildren: UiObject[] = [];
  private readonly picker: UnitPicker;

  constructor() {
    super('Hero3/HeroUI');
    this.no_bars = true;
    const { view } = this;
    view.getChild('heroName').addChild(this.object_1);
    view.getChild('heroSkill').addChild(this.object_2);
    this.bodies = new UnitBodies(view.getChild('HeroBody'), this.object_1, {
      swap: () => this.changeMode(this.showType ? 0 : 1),
      addTroops: () => this.chooseTroops(),
    });
    for (const name of ['btn_close', 'btn_close_2'] as const) {
      view.getChild(name).offAll();
      view.getChild(name).onSwitch(this, this.onClose);
    }
    // A tap anywhere removes the frame that highlights a button.
    view.onClick(this, this.clearFrameAni);
    view.getChild('btn_UpLevel').onClick(this, () => this.changePage(0, true));
    view.getChild('font_btn').onClick(this, this.showNeighbour, [-1]);
    view.getChild('next_btn').onClick(this, this.showNeighbour, [1]);
    view.getChild('btn_Active').onClick(this, this.AvtiveHero);
    view.getChild('btn_rebirth').onClick(this, this.getRebirth);
    view.getChild('btn_picture').onClick(this, this.getPicTure);
    view.getChild('btn_herovisit').onClick(this, this.openHeroVisitPage);
    view.getChild('btn_herolineup').onClick(this, this.getHeroLineUp);
    view.getChild('btn_WS').onClick(this, this.getWuSheng);
    view.getChild('btn_manufacture').onClick(this, this.onClickMake);
    this.picker = new UnitPicker(view.getChild('com_List'), {
      picked: () => this.onClickItem(),
      filtered: () => this.changeJob(),
    });
    for (const name of ['lst_uptabHero', 'lst_uptabCamp'] as const) {
      const tabs = view.getChild(name);
      tabs.itemRenderer = (index: number, tab: UnitTab) => this.drawTab(index, tab);
      tabs.on('clickitem', this, () => {
        this.selectHaveIndex();
        guideDone();
      });
    }
  }

  private get mode(): Mode {
    return this.showType ? 'troop' : 'hero';
  }

  /** The shown unit if the player owns it; else null. */
  private get ownedUnit(): HeroDataClass | ArmyClassData | null {
    return this.hero ?? this.troop;
  }

  private get hero(): HeroDataClass | null {
    const unit = this.onShowHeroData;
    return this.kind === 'owned' && unit instanceof HeroDataClass ? unit : null;
  }

  private get troop(): ArmyClassData | null {
    const unit = this.onShowHeroData;
    return this.kind === 'owned' && unit instanceof ArmyClassData ? unit : null;
  }

  private get isPageOpen(): boolean {
    return this.view.findController('Herodetail')?.selectedIndex === 1;
  }

  get talentMask(): UiObject {
    return this.view.getChild('mask_talent');
  }

  /**
   * Only the arrows react to taps while the next hero or troop type slides in, so that the player can browse quickly.
   */
  private freezeControls(): void {
    const others = this.view.children.filter(({ name, touchable }) => touchable && !ARROWS.includes(name));
    for (const one of others) one.touchable = false;
    this.frozenChildren.push(...others);
  }

  private unfreezeControls(): void {
    for (const one of this.frozenChildren.splice(0)) one.touchable = true;
  }

  // Opening and closing

  override onDisplay(record: HeroAndCampUIData | null): boolean {
    const heroes = (record?.type ?? 0) !== 1;
    if (!FunctionManage.inst.IsOpenAndPrompt(heroes ? FunctionManageIdx.HERO_TRAINGING : FunctionManageIdx.HOME_CAMP))
      return false;
    const opening = record ?? new HeroAndCampUIData();
    super.onDisplay(opening);
    this.heroTransData = opening;
    this.showType = heroes ? 0 : 1;
    this.isUpStar = false;
    CampData.inst.cantRfresh = false;
    HeroAndCampUI._inst = this;
    this.bodies.recoverCom(this.mode);
    this.object_1.ondisplay();
    this.listen();
    this.init(opening);
    PlayerLogic.sendWuShengUpgrade(WarGodRequest.GET_STATE);
    return true;
  }

  private init(record: HeroAndCampUIData): void {
    const { view } = this;
    this.bindArmyID = 0;
    view.setPage('Herodetail', 0);
    view.setPage('c_KX', CharData.isTV() ? 0 : 1);
    view.getChild('btn_WS').visible = false;
    view.getChild('gp_1').visible = view.getChild('mask').visible = false;
    view.getChild('btn_rebirth').visible = FunctionManage.inst.IsOpen(FunctionManageIdx.REBIRTH);
    view.getChild('btn_picture').visible = FunctionManage.inst.IsOpen(FunctionManageIdx.ILLUSTRATED);
    this.picker.initIconList(this.mode);
    const seletOutHeroID = record.back
      ? Number(record.selectID)
      : firstUnit(record, this.mode, this.list.groups, getIconRed);
    if (Number(record.selectTopJobPt) || Number(record.selectTopBackPt)) this.bindArmyID = record.bindArmyID;
    // Only owned units have pages. If a page is requested, begin with the first owned unit, because the list starts
    // with units that are ready to be activated.
    const first = record.tab ? this.list.firstOwned : 0;
    this.select(seletOutHeroID ? this.list.getIndexById(seletOutHeroID) : first, 0);
    this.openTab(record);
    if (record.isShowGuideFrame || (record.isShowBindArmyAni && seletOutHeroID && !this.showType)) this.frameAdd();
    record.isShowGuideFrame = record.isShowBindArmyAni = false;
    if (record.FromMainUnder && !record.back && !this.showType) this.showMessageFromUnderUI();
  }

  private openTab(record: HeroAndCampUIData): void {
    const jumpTab = record.tab || 0;
    record.tab = 0;
    if (!jumpTab || this.kind !== 'owned') return;
    const id = this.showType ? jumpTab - 1 : GameDataConfig.HERO_FUNCTION_LEVEL[jumpTab - 1];
    this.changePage(id === undefined ? this.tabNumData.length : this.tabNumData.indexOf(id) + 1 || 1);
  }

  private listen(): void {
    for (const [event, route] of EVENTS) GameEventManager.on(event, this, this.applyRoute, [route]);
    GameEventManager.on(GameEventType.HERO_ACTIVE, this, this.onHeroesReceived);
    for (const [code, route] of REPLIES) GameEventManager.onMsg(code, this, this.applyRoute, [route]);
    GameEventManager.on(GameEventType.CAMP_SOLDIER_STAR, this, this.refreshArmyStar);
    GameEventManager.on(GameEventType.CAMP_REFRESH_PROP, this, this.getLastAttribute);
    GameEventManager.on(GameEventType.HERO_CAMP_GOTOPAGE, this, this.gotoLabel);
    GameEventManager.on(GameEventType.ARMY_GET_HERO_EVENT, this, this.gotoOhterHero);
    GameEventManager.on(GameEventType.HERO_TALENT_POWER, this, this.talentPower);
    GameEventManager.on(GameEventType.HERO_BIND_SUP, this, this.showPanelSupPop);
    GameEventManager.on(GameEventType.HERO_WUSHENG_UPDATE, this, this.wushegnCombine);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerWushengUpgradeReq, this, this.wushegnCombine);
    GameEventManager.onMsg(API.ProtoHero_HeroUpgradePictureReq, this, this.refreshPic);
    GameEventManager.onMsg(API.ProtoInstance_InstanceGetInstInfoReq, this, this.refreshVist);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, this.onBodyRender);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.FatecutDown);
  }

  override resize(): void {
    super.resize();
    this.bodies?.changeCom();
  }

  /** Closes the open page; on the overview closes the window. */
  onClose(): void {
    guideDone();
    if (!this.isPageOpen) {
      this.closeInterfaceAndRestore();
      return;
    }
    this.view.setPage('Herodetail', 0);
    this.bodies.setAside(false);
    this.onLstAndBodyC();
    PlayerLogic.sendWuShengUpgrade(WarGodRequest.GET_STATE);
  }

  override onHide(): void {
    const record = this.heroTransData;
    const { selectedIndex } = this.tabs;
    record.selectID = Number(this.onShowHeroData?.id) || 0;
    record.type = this.showType;
    record.back = true;
    record.tab = 0;
    const shown = this.tabNumData[selectedIndex];
    if (this.isPageOpen) record.tab = 1 + (this.showType ? shown : GameDataConfig.HERO_FUNCTION_LEVEL.indexOf(shown));
    super.onHide();
    for (const page of [...this.SelectPartIns.values(), ...this.SelectCampIns.values()]) page.onHide();
    HeroData.newHeroID = CampData.inst.newArmyID = 0;
    HeroData.newActiveHeroID = {};
    CampData.inst.newActiveArmyID = {};
    HeroData.inst.upDataHeroId = 0;
    CommonLabelController.clearData();
    this.object_1.onhide();
    this.bodies.clear();
    this.unfreezeControls();
  }

  // The list of units

  private get list(): UnitList {
    return this.picker.list;
  }

  private get kind(): Kind {
    return this.picker.kind;
  }

  /** Reloads the list after the player has changed a filter: job, country or owned units only. */
  changeJob(): void {
    this.picker.getListRefresh(true);
    this.select(this.list.getIndexById(Number(this.onShowHeroData?.id)), 0);
  }

  /**
   * Redraws the list and the large hero with his troops after the player's units have changed. The selected unit stays.
   */
  private onLstAndBodyC(): void {
    const id = Number(this.onShowHeroData?.id);
    this.picker.getListRefresh();
    this.onShowHeroData = this.picker.keepSelected(this.list.getIndexById(id));
    // The shown unit may have just been activated, and then has tabs.
    this.refreshLstTap();
    this.onBodyRender();
  }

  private onClickItem(): void {
    const { index } = this.picker;
    const unit = this.list.units[index];
    const before = this.list.getIndexById(Number(this.onShowHeroData?.id));
    if (this.list.kindAt(index) === 'owned') {
      guideDone();
      delete (this.showType ? CampData.inst.newActiveArmyID : HeroData.newActiveHeroID)[unit.id];
      this.picker.redraw();
    }
    this.select(index, Math.sign(index - before) as -1 | 0 | 1);
  }

  /** Shows the previous or next unit. */
  private showNeighbour(by: -1 | 1): void {
    if (!this.list.units.length) return;
    this.select(this.neighbourIndex(by), by);
    guideDone();
  }

  /**
   * The position that an arrow leads to. An open page skips units that the player does not own. If the window was
   * opened to improve a team (`getHeroArray`), the page steps only through its heroes.
   */
  private neighbourIndex(by: -1 | 1): number {
    const { list, isPageOpen } = this;
    const { index } = this.picker;
    const isOfTeam = (at: number) => this.heroTransData.getHeroArray.includes(list.units[at].id);
    const next = list.step(index, by, isPageOpen);
    if (!isPageOpen || !isOfTeam(index)) return next;
    let at = next;
    while (!isOfTeam(at)) {
      at = list.step(at, by, isPageOpen);
      // The player no longer owns any hero of the team. Stop here, otherwise the search would never end.
      if (at === next) break;
    }
    return at;
  }

  /** Shows the unit at a position of the list. */
  private select(index: number, direction: -1 | 0 | 1): void {
    const unit = this.picker.select(index, direction !== 0);
    this.onShowHeroData = unit;
    if (!unit) {
      this.showUnit();
      return;
    }
    const owned = this.kind === 'owned';
    if (direction) this.showMask();
    this.bodies.show(unit, owned, direction, () => this.unfreezeControls());
    if (this.showType || !owned) QF_SoundManager.stopSoundByFlag(SoundType.HERO);
    else QF_SoundManager.playHeroShowSound(unit.id);
    this.templateHeroStrength = this.ownedUnit?.power ?? 0;
    this.getLastAttribute();
    this.refreshLstTap();
    this.showUnit();
    if (this.isPageOpen) this.selectHaveIndex();
  }

  private showMask(): void {
    const { view } = this;
    const mask = view.getChild('mask');
    this.freezeControls();
    mask.visible = true;
    view.playTransition(
      'ani_mask',
      Callback.of(null, () => (mask.visible = false)),
    );
  }

  /** Draws the controls around the selected unit; hides them if no unit matches the filters. */
  private showUnit(): void {
    const { view, kind } = this;
    const unit = this.onShowHeroData;
    const isMissing = !!unit && kind !== 'owned';
    const lacksHero = isMissing && !this.showType;
    this.bodies.centred.visible = !!unit;
    for (const name of ['heroName', 'heroSkill', 'font_btn', 'next_btn'] as const) view.getChild(name).visible = !!unit;
    view.getChild('btn_UpLevel').visible = view.getChild('com_power').visible = kind === 'owned';
    view.getChild('btn_Active').visible = isMissing;
    view.getChild('com_suiBar').visible = lacksHero;
    // Line-ups (recommended teams) contain only heroes: hide the button for troop types.
    view.getChild('btn_herolineup').visible = !this.showType;
    if (unit && lacksHero) suiNum(view.getChild('com_suiBar'), unit as MissingHero);
    if (unit) this.getObject(unit);
    this.power();
    this.showRedDots();
  }

  /** Updates the name and the skills of the selected unit. */
  private getObject(unit: Unit): void {
    this.object_1.setData(unit, this.showType);
    this.object_1.changeState(this.showType);
    this.object_2.setData(unit, this.showType);
  }

  private onBodyRender(): void {
    this.bodies.refresh(this.onShowHeroData, this.kind === 'owned');
    this.showUnit();
  }

  /** Updates the red dots of the arrows, the picture book, the visits and the troop buttons. */
  private showRedDots(): void {
    this.refreshPic();
    this.refreshVist();
    this.btnArrowRP();
    const { hero } = this;
    const { centred } = this.bodies;
    centred.getChild('btn_change').showRedPoint(!!hero && canImproveTroops(hero), 0, -14, 4);
    centred.getChild('btn_add').showRedPoint(!!hero && needsTroops(hero), 0, -14, 4);
  }

  private refreshPic(): void {
    this.view.getChild('btn_picture').showRedPoint(PictureBookLogic.getOutBool());
  }

  private refreshVist(): void {
    this.view.getChild('btn_herovisit').showRedPoint(HeroData.isHadVist());
  }

  private btnArrowRP(): void {
    if (!this.list.units.length) return;
    for (const [name, by, x] of [
      ['font_btn', -1, -18],
      ['next_btn', 1, -8],
    ] as const) {
      const at = this.neighbourIndex(by);
      this.view
        .getChild(name)
        .showRedPoint(at !== this.picker.index && this.picker.getHeroInfoByIdx(at), 0, x, ARROW_DOT_Y);
    }
  }

  // Buttons that lead to other windows

  private getPicTure(): void {
    openPanel(PanelManageIdx.PICTRUEBOOK);
  }

  private openHeroVisitPage(): void {
    openPanel(PanelManageIdx.HERO_FRAGMENT_DROP_TOTAL);
  }

  private getHeroLineUp(): void {
    openPanel(PanelManageIdx.COMMON_LINEUP, { tab: Number(this.onShowHeroData?.id) || 0 });
  }

  /** The reply to this request opens the war god's window. */
  private getWuSheng(): void {
    PlayerLogic.sendWuShengUpgrade(WarGodRequest.OPEN_WINDOW);
  }

  private onClickMake(): void {
    openPanel(PanelManageIdx.HERO_PHANTOM_MAKE, { type: this.showType });
  }

  // Tabs and their pages

  private get tabs() {
    return this.view.getChild(this.showType ? 'lst_uptabCamp' : 'lst_uptabHero');
  }

  /**
   * Fills `tabNumData` with the tabs that have a page: values of `FunctionManageIdx` for a hero, tab numbers for a
   * troop type.
   */
  private refreshLstTap(): void {
    const { hero, troop } = this;
    if (hero) this.tabNumData = HeroData.btnSelectVis(hero).filter((id) => heroPages.has(id));
    else if (troop)
      this.tabNumData = CampData.inst
        .btnCampLV(troop)
        .map((entry) => Number(entry.split(':')[1]))
        .filter((tab) => troopPages.has(tab));
    else return;
    this.tabs.numItems = this.tabNumData.length;
  }

  private drawTab(index: number, tab: UnitTab): void {
    const { hero, troop } = this;
    if (hero) drawHeroTab(tab, this.tabNumData[index], hero);
    else if (troop) drawTroopTab(tab, this.tabNumData[index], troop);
  }

  /** Opens the page of a tab, counted from 1; 0 opens the first tab. */
  changePage(position: number, preferQuality = false): void {
    if (this.kind !== 'owned' || !this.tabNumData.length) return;
    this.bindArmyID = 0;
    let index = Math.min(Math.max(0, position - 1), this.tabNumData.length - 1);
    if (this.isUpStar) index = Math.max(0, this.tabNumData.indexOf(STAR_TAB[this.mode]));
    const quality = this.tabNumData.indexOf(FunctionManageIdx.HERO_QUALITYID);
    if (preferQuality && quality >= 0 && this.hero && HeroData.isQualityLevelUp(this.hero)) index = quality;
    this.view.getChild('lst_uptabHero').visible = !this.showType;
    this.view.getChild('lst_uptabCamp').visible = !!this.showType;
    this.tabs.selectedIndex = index;
    this.tabs.scrollToView(index);
    this.view.setPage('Herodetail', 1);
    this.bodies.setAside(true);
    this.selectHaveIndex();
    this.showRedDots();
    if (!SysGameConfig.GUIDE_ONGOING) return;
    GameEventManager.event(GameEventType.GUIDE_PLAYANIMATION);
    GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESS);
    // The tutorial points at the page, so it must wait until the page has stopped moving.
    timer.once(PAGE_SLIDE_MS, this, guideDone);
  }

  private pageOf(id: number): HeroPage | TroopPage | undefined {
    return this.hero ? this.createHeroInfoUi(id) : this.troop ? this.createCampInfoUi(id) : undefined;
  }

  /** Passes the shown unit to a page. */
  private updatePage(id: number, mode?: number | boolean): void {
    const { hero, troop } = this;
    if (hero) this.createHeroInfoUi(id)?.setData(hero, mode);
    else if (troop) this.createCampInfoUi(id)?.setData(troop, mode);
  }

  createHeroInfoUi(functionId: number): HeroPage | undefined {
    return this.getOrCreatePage(this.SelectPartIns, functionId, heroPages.get(functionId));
  }

  createCampInfoUi(tab: number): TroopPage | undefined {
    return this.getOrCreatePage(this.SelectCampIns, tab, troopPages.get(tab));
  }

  private getOrCreatePage<P extends HeroPage | TroopPage>(
    pages: Map<number, P>,
    id: number,
    make: ((host: PageHost) => P) | undefined,
  ): P | undefined {
    const existing = pages.get(id);
    if (existing || !make) return existing;
    const page = make(this);
    this.view.getChild('InfoPartUIBack').addChild(page);
    pages.set(id, page);
    return page;
  }

  /** Shows the page of the selected tab and hides all others. */
  private selectHaveIndex(): void {
    const id = this.tabNumData[Math.max(0, this.tabs.selectedIndex)] ?? this.tabNumData[0];
    const page = id === undefined ? undefined : this.pageOf(id);
    if (!page) return;
    for (const other of [...this.SelectPartIns.values(), ...this.SelectCampIns.values()])
      other.visible = other === page;
    this._CurrSelectPart = page;
    this.updatePage(id, id === FunctionManageIdx.HERO_TALENT ? 1 : undefined);
    this.getLastAttribute();
    const { hero } = this;
    if (hero) {
      HeroData.inst.upDataHeroId = hero.id;
      if (id === FunctionManageIdx.HERO_UNION) this.saveUnionVisit(hero.uid);
    }
    const phantoms = this.showType
      ? id === TROOP_PHANTOM_TAB && FunctionManageIdx.ARMY_PHANTOM
      : id === FunctionManageIdx.HERO_PHANTOM && id;
    this.view.setPage('c_manufacture', phantoms && FunctionManage.inst.IsOpen(phantoms));
  }

  /** Saves that the player has opened a hero's union page: this removes the red dot of its tab. */
  private saveUnionVisit(uid: number): void {
    if (Number(GameLocalStorage.getItem(OPENED_UNION_KEY + uid))) return;
    GameLocalStorage.setItem(OPENED_UNION_KEY + uid, String(CharData.time));
    this.refreshLstTap();
  }

  gotoLabel(functionId: number): void {
    if (!this.isPageOpen) return;
    const index = Math.max(0, this.tabNumData.indexOf(functionId));
    this.tabs.selectedIndex = index;
    this.tabs.scrollToView(index);
    this.selectHaveIndex();
  }

  // Updating the shown unit and its pages

  /** Replaces the shown unit by its current data. */
  private reloadUnit(): void {
    const id = Number(this.onShowHeroData?.id);
    const now = this.showType ? CampData.inst.getCamp(id) : HeroData.getHeroById(id);
    if (!now || this.kind !== 'owned') return;
    const { ActiveData } = this.list.groups;
    const at = ActiveData.findIndex((unit) => unit.id === id);
    if (at >= 0) ActiveData[at] = now;
    this.onShowHeroData = now;
    this.getObject(now);
  }

  private applyRoute(route: Route): void {
    if (route.list) this.onLstAndBodyC();
    this.reloadUnit();
    if (this.isPageOpen) {
      const shown = this.tabNumData[this.tabs.selectedIndex];
      const wanted = this.showType ? route.troop?.tabs : route.hero?.pages;
      if (wanted?.includes(shown)) this.updatePage(shown, this.showType ? route.troop?.mode : route.hero?.mode);
      this.refreshLstTap();
    }
    if (route.attributes) this.getXiLianTips();
    this.power();
  }

  /** After a reconnection the server sends all heroes again: the open page may show outdated data. */
  private onHeroesReceived(isWholeList: number): void {
    if (isWholeList && this.isPageOpen) this.updatePage(this.tabNumData[this.tabs.selectedIndex], false);
  }

  protected override belongingsChanged(): void {
    if (!this.isPageOpen) this.onLstAndBodyC();
    else {
      this._CurrSelectPart?.refreshItem?.();
      this._CurrSelectPart?.UpdataSilver?.();
      this.refreshLstTap();
      this.showRedDots();
    }
  }

  /** Some red dots are hidden for the rest of the day once the player has seen them, and return on a new day. */
  protected override onNewDay(): void {
    this.belongingsChanged();
  }

  private FatecutDown(): void {
    if (this.isPageOpen) this._CurrSelectPart?.cutDown?.();
  }

  // Power and attributes

  power(): void {
    const text = this.view.getChild('com_power').getChild('text_power');
    const unit = this.ownedUnit;
    if (!unit) return;
    const now = unit.power;
    text.text = now ? ComFunConfig.frameValue2(now) : POWER_PLACEHOLDER;
    // Don't show the gain in power while new talents light up. `talentPower` shows it after their animation.
    if (!now || Requests.isOpen(API.ProtoHero_HeroActivateTalentReq, unit.uid)) return;
    const reborn = HeroData.rebirthUID === unit.uid;
    if (this.templateHeroStrength && now > this.templateHeroStrength && (!HeroData.isBestFive2(unit.id) || reborn)) {
      timer.once(POWER_DELAY_MS, this, PlayerLogic.HeroPowerUpDataShow, [this.templateHeroStrength, now]);
      if (reborn) HeroData.rebirthUID = 0;
    }
    this.templateHeroStrength = now;
  }

  private talentPower(delay: number): void {
    const before = this.templateHeroStrength;
    const unit = this.ownedUnit;
    const now = unit?.power ?? 0;
    if (unit && now && now !== before && !HeroData.isBestFive2(unit.id))
      timer.once(delay, this, PlayerLogic.HeroPowerUpDataShow, [before, now]);
    this.templateHeroStrength = now;
    this.power();
  }

  private getLastAttribute(): void {
    if (this.troop) this.lastProp = { ...CampData.inst.getAttribute(this.troop) };
  }

  /** Shows the changed attributes of a troop type as floating texts. */
  private getXiLianTips(): void {
    const { troop } = this;
    if (!troop || ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.HERO_HEROTRAINING_UPDATE)) return;
    TextPrompt.HideAll();
    HeroData.getAttributeTips(CampData.inst.getAttribute(troop), this.lastProp);
    this.getLastAttribute();
  }

  /**
   * Shows what the troop type `troopId` has gained with its new star. The window may show another troop type by now.
   */
  private refreshArmyStar(troopId: number): void {
    if (!this.showType) return;
    this.applyRoute({ troop: { tabs: [STAR_TAB.troop] }, list: true });
    const troop = CampData.inst.getCamp(troopId);
    if (troop) showNewStar(troop);
    this.getLastAttribute();
  }

  private wushegnCombine(): void {
    const { view } = this;
    const reached = !CharData.isKXEdition() && CharData.totalwushengPower >= CharData.m_openPower;
    view.getChild('btn_WS').visible = reached && CharData.isTV();
    view.getChild('btn_WS').getChild('text_lv').text =
      TemplateReader.getLanguageById(Text.LEVEL_WORD) + String(CharData.wushengLv);
    view.getChild('gp_1').visible = reached && HeroData.islevelWuSheng();
  }

  // Switching between a hero and his troops

  /**
   * Shows the troops of the shown hero (`type` 1) or the hero of the shown troops (`type` 0). If `id` is set, that unit
   * is shown instead.
   */
  private changeMode(type: number, id = 0): void {
    if (type && !FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.HOME_CAMP)) return;
    guideDone();
    const specialId = id || (type ? this.hero?.itArmy : this.troop?.ithero) || 0;
    this.showType = type;
    if (type) this.bindArmyID = 0;
    this.bodies.threeChnage(this.mode);
    this.picker.initIconList(this.mode);
    this.view.playTransition(this.isPageOpen ? 'ani_heroArmyChange2' : 'ani_heroArmyChange');
    const detail = this.isPageOpen;
    if (detail) this.view.setPage('Herodetail', 0);
    this.select(this.list.getIndexById(specialId), 0);
    if (detail && this.kind === 'owned') this.changePage(1);
    else this.bodies.setAside(false);
  }

  /**
   * Shows a hero who could lead a troop type. `family`: 1 for a hero who fights at close range, 2 for a hero who does
   * not, 0 for any hero.
   */
  private gotoOhterHero(withFrame: boolean, family: number, armyId: number): void {
    if (!this.showType) return;
    const seeker = armyId || Number(this.onShowHeroData?.id);
    const hero = family ? getSameJobHero(family === 1, findHeroArray(this.heroTransData)) : HeroData.getHeroState();
    if (this.isPageOpen) this.onClose();
    this.changeMode(0, hero);
    this.bindArmyID = seeker;
    if (withFrame) this.frameAdd();
  }

  private chooseTroops(): void {
    openPanel(PanelManageIdx.HERO_GET_ARMY, { heroData: this.onShowHeroData, armyID: this.bindArmyID });
  }

  private frameAdd(): void {
    ManageBasis.TweenEffect?.createFrameAni(this.bodies.centred.getChild('btn_add'), this.view, 500);
  }

  /** If a troop type has no hero yet, offers to open the page of a strong hero without troops, who could lead it. */
  private showMessageFromUnderUI(): void {
    const hero = HeroData.HeroGetArmyNum() ? getFiveHero() : 0;
    if (hero) timer.once(POWER_DELAY_MS, this, this.getMessage, [hero]);
  }

  private getMessage(heroId: number): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(NEEDS_TROOPS_TEXT),
      PanelId: this.panelID,
      okHandler: Callback.of(this, this.getJumpHero, [heroId]),
    });
  }

  private getJumpHero(heroId: number): void {
    this.select(this.list.getIndexById(heroId), 0);
    this.frameAdd();
  }

  private showPanelSupPop(heroId: number, armyId: number): void {
    const armyData = CampData.inst.getCamp(armyId);
    if (
      !FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP_SUP) ||
      !armyData ||
      armyData.star < numberSetting(Setting.SUPPORT_STAR)
    )
      return;
    openPanel(PanelManageIdx.CAMP_BIND_SUCESS, { armyData, heroData: HeroData.getHeroById(heroId) });
  }

  // Activating units, and resetting them to level 1 (rebirth)

  AvtiveHero(): void {
    if (this.onShowHeroData && this.kind !== 'owned')
      activate(this.mode, this.onShowHeroData, () => this.closeInterfaceAndRestore());
  }

  getRebirth(): void {
    if (this.onShowHeroData) askRebirth(this.mode, this.ownedUnit, this.panelID);
  }

  // Functions for the tutorial

  junmpToHero(heroId: number): void {
    this.select(this.list.getIndexById(heroId), 0);
  }

  getHeroComRedp(): UiObject | null {
    return this.picker.firstWithRedDot;
  }

  getHeroTabIdxById(functionId: number): number {
    return this.tabNumData.indexOf(functionId);
  }
}

import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { guideDone } from '../../../core/guide';
import { ManageBasis } from '../../../core/ManageBasis';
import { numberSetting } from '../../../core/numberSetting';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { Setting } from '../../../core/settings';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { SoundType } from '../../../core/SoundType';
import { TemplateReader } from '../../../core/TemplateReader';
import { Callback } from '../../../engine/Callback';
import { stage } from '../../../engine/Stage';
import { timer } from '../../../engine/Timers';
import type { UiObject } from '../../../engine/ui/UiObject';
import { CharData } from '../../../player/CharData';
import { QF_Dialog } from '../../../ui/framework/QF_Dialog';
import { QF_SoundManager } from '../../../ui/framework/QF_SoundManager';
import { CommonLabelController } from '../../../ui/widgets/CommonLabelController';
import { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import { saveUnionVisit } from '../../heroes/heroUnions';
import type { PageHost } from '../shared/UnitPage';
import { firstUnit } from './firstUnit';
import { findHeroArray, getFiveHero, getSameJobHero } from './troopLeaders';
import { HeroAndCampUIData, HeroRange } from './HeroAndCampUIData';
import { HeroUI_Label } from './HeroUI_Label';
import { HeroUI_SkillCombine } from './HeroUI_SkillCombine';
import { activate, suiNum } from './recruiting';
import { askRebirth } from './rebirth';
import { EVENTS, REPLIES, type WindowChanges } from './routing';
import { showNewStar } from './troopStar';
import { UnitBodies } from './UnitBodies';
import { UnitGains } from './UnitGains';
import { WindowLinks } from './WindowLinks';
import { UnitPages } from './UnitPages';
import { getIconRed, canImproveTroops, needsTroops } from './unitDots';
import type { UnitState, MissingHero, Mode, ShownUnit, Unit, UnitList } from './unitList';
import { UnitPicker } from './UnitPicker';
import { MessageBoxKind } from '../../../core/MessageBoxKind';
import { clamp } from '../../../engine/clamp';

const NEEDS_TROOPS_TEXT = 201212;
const QUESTION_DELAY_MS = 100;
/** Argument of `changePage`: opens the page of the first tab. */
const FIRST_TAB = 1;
const PAGE_SLIDE_MS = 300;
const STAR_TAB = { hero: FunctionManageIdx.HERO_ASCEND_STAR, troop: 1 };
const PHANTOM_TAB = { hero: FunctionManageIdx.HERO_PHANTOM, troop: 4 };
/**
 * The arrows that lead to the previous and the next unit. `dotX` and `ARROW_DOT_Y` are the offsets of their red dots,
 * since the arrow pictures are smaller than their buttons.
 */
const ARROWS = [
  { name: 'font_btn', by: -1, dotX: -18 },
  { name: 'next_btn', by: 1, dotX: -8 },
] as const;
const ARROW_DOT_Y = 14;

/** Pages of the controller "Herodetail". */
enum View {
  OVERVIEW,
  /** A page for training a unit is open. */
  PAGE,
}

/** Values of `showType`, and of `type` in the record that opens the window. */
enum ShownUnits {
  HEROES,
  TROOPS,
}

/** Side from which a unit slides in: -1 left, 1 right, 0 for a unit that appears at once. */
type Direction = -1 | 0 | 1;

/**
 * The window that shows and trains heroes and troop types: an overview, and one page for each way to train them.
 *
 * `init` chooses the first unit (a hero or a troop type). `select` shows a unit and, if a page is open, its page.
 * `changePage` opens a page, and `onClose` returns to the overview. `changeMode` changes between a hero and his troops.
 * When the player's units have changed, `applyChanges` redraws what `EVENTS` and `REPLIES` name.
 */
export class HeroAndCampUI extends QF_Dialog<'Hero3/HeroUI'> implements PageHost, ShownUnit {
  static _inst: HeroAndCampUI | null = null;

  /** Whether the window shows heroes or troop types. */
  showType: number = ShownUnits.HEROES;
  /** If true, `changePage` opens the star page, whatever tab it is asked for. */
  isUpStar = false;
  /** Id of the troop type for which the player looks for a hero; 0 for none. */
  bindArmyID = 0;
  /** The selected hero or troop type. */
  onShowHeroData: Unit | undefined;
  heroTransData = new HeroAndCampUIData();
  /** Shows name, level and attributes of the selected hero or troop type. */
  private readonly object_1 = new HeroUI_Label();
  /** Shows the skills of the selected hero or troop type. */
  private readonly object_2 = new HeroUI_SkillCombine();
  private readonly bodies: UnitBodies;
  /** Children of the window that ignore taps while the next hero or troop type slides in. */
  private readonly frozenChildren: UiObject[] = [];
  private readonly picker: UnitPicker;
  private readonly pages: UnitPages;
  private readonly gains: UnitGains;
  private readonly links: WindowLinks;

  constructor() {
    super('Hero3/HeroUI');
    this.no_bars = true;
    const { view } = this;
    view.getChild('heroName').addChild(this.object_1);
    view.getChild('heroSkill').addChild(this.object_2);
    this.bodies = new UnitBodies(view.getChild('HeroBody'), this.object_1, {
      swap: () => this.changeMode(this.showsTroops ? 'hero' : 'troop'),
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

    this.links = new WindowLinks(view, this);
    this.picker = new UnitPicker(view.getChild('com_List'), {
      picked: () => this.onClickItem(),
      filtered: () => this.changeJob(),
    });
    this.pages = new UnitPages(view, this);
    this.gains = new UnitGains(view.getChild('com_power'), this);
    for (const name of ['lst_uptabHero', 'lst_uptabCamp'] as const) {
      view.getChild(name).on('clickitem', this, () => {
        this.selectHaveIndex();
        guideDone();
      });
    }
  }

  private get showsTroops(): boolean {
    return this.showType !== ShownUnits.HEROES;
  }

  get mode(): Mode {
    return this.showsTroops ? 'troop' : 'hero';
  }

  /** The shown unit if the player owns it; else null. */
  get ownedUnit(): HeroDataClass | ArmyClassData | null {
    return this.hero ?? this.troop;
  }

  get hero(): HeroDataClass | null {
    const unit = this.onShowHeroData;
    return this.kind === 'owned' && unit instanceof HeroDataClass ? unit : null;
  }

  get troop(): ArmyClassData | null {
    const unit = this.onShowHeroData;
    return this.kind === 'owned' && unit instanceof ArmyClassData ? unit : null;
  }

  private get isPageOpen(): boolean {
    return this.view.findController('Herodetail')?.selectedIndex === View.PAGE;
  }

  get talentMask(): UiObject {
    return this.view.getChild('mask_talent');
  }

  // Opening and closing

  /** Opens with the unit and the page that `record` asks for. Without a record, opens with the first hero. */
  override onDisplay(record: HeroAndCampUIData | null): boolean {
    const showsTroops = record?.type === ShownUnits.TROOPS;
    const feature = showsTroops ? FunctionManageIdx.HOME_CAMP : FunctionManageIdx.HERO_TRAINGING;
    if (!FunctionManage.inst.IsOpenAndPrompt(feature)) return false;
    const opening = record ?? new HeroAndCampUIData();
    super.onDisplay(opening);
    this.heroTransData = opening;
    this.showType = showsTroops ? ShownUnits.TROOPS : ShownUnits.HEROES;

    this.isUpStar = false;
    // `cantRfresh` is true while the player waits for the result of a refinement.
    CampData.inst.cantRfresh = false;
    HeroAndCampUI._inst = this;
    // Puts the large pictures back into the middle.
    this.bodies.recoverCom(this.mode);
    // Prepares the block with name, level and attributes.
    this.object_1.ondisplay();

    this.listen();
    this.init(opening);
    this.links.requestWarGodState();
    return true;
  }

  /** Registers the listeners of the window. `EVENTS` and `REPLIES` name what is redrawn after an event or a reply. */
  private listen(): void {
    for (const [event, changes] of EVENTS) GameEventManager.on(event, this, this.applyChanges, [changes]);
    for (const [code, changes] of REPLIES) GameEventManager.onMsg(code, this, this.applyChanges, [changes]);

    GameEventManager.on(GameEventType.HERO_ACTIVE, this, this.onHeroesReceived);
    GameEventManager.on(GameEventType.HERO_CAMP_GOTOPAGE, this, this.gotoLabel);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, this.onBodyRender);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.FatecutDown);
    GameEventManager.on(GameEventType.CAMP_SOLDIER_STAR, this, this.refreshArmyStar);
    GameEventManager.on(GameEventType.ARMY_GET_HERO_EVENT, this, this.gotoOhterHero);
    GameEventManager.on(GameEventType.HERO_BIND_SUP, this, this.showPanelSupPop);
    this.gains.listen();
    this.links.listen();
  }

  /** Selects the unit that `record` asks for, and opens the page if it asks for one. */
  private init(record: HeroAndCampUIData): void {
    // The player may look for a hero who could lead the troop type `bindArmyID`.
    const seeksHeroForTroops = !!Number(record.selectTopJobPt) || !!Number(record.selectTopBackPt);
    this.bindArmyID = seeksHeroForTroops ? record.bindArmyID : 0;
    this.showOverview();

    this.picker.initIconList(this.mode);
    // A player who returns to the window sees the unit that he left.
    const seletOutHeroID = record.back
      ? Number(record.selectID)
      : firstUnit(record, this.mode, this.list.groups, getIconRed);
    // Only owned units have pages, but the list starts with units that are ready to be activated.
    const defaultIndex = record.tab ? this.list.firstOwned : 0;
    this.select(seletOutHeroID ? this.list.getIndexById(seletOutHeroID) : defaultIndex);

    // The record asks for a page only once.
    const jumpTab = record.tab || 0;
    record.tab = 0;
    if (jumpTab && this.kind === 'owned') this.changePage(this.pages.positionOfTab(jumpTab));

    const isHeroRequested = !!seletOutHeroID && !this.showsTroops;
    if (record.isShowGuideFrame || (record.isShowBindArmyAni && isHeroRequested)) this.highlightTroopButton();
    record.isShowGuideFrame = record.isShowBindArmyAni = false;
    // Opened from the main screen: offers to show a strong hero who has no troops, if troops are free.
    if (record.FromMainUnder && !record.back && !this.showsTroops) this.showMessageFromUnderUI();
  }

  private showOverview(): void {
    const { view } = this;
    view.setPage('Herodetail', View.OVERVIEW);
    view.setPage('c_KX', !CharData.isTV());
    view.getChild('btn_WS').visible = false;
    view.getChild('gp_1').visible = view.getChild('mask').visible = false;
    view.getChild('btn_rebirth').visible = FunctionManage.inst.IsOpen(FunctionManageIdx.REBIRTH);
    view.getChild('btn_picture').visible = FunctionManage.inst.IsOpen(FunctionManageIdx.ILLUSTRATED);
  }

  override resize(): void {
    super.resize();
    // The picture behind the hero covers the whole stage. The rest of the window stays between the notches.
    const { view } = this;
    const background = view.getChild('HeroBody').getChild('HeroBgLoad');
    background.x = -this.leftNotchOffset / view.scaleX;
    background.width = stage.width / view.scaleX;
    this.bodies?.changeCom();
  }

  /** Closes the open page; on the overview closes the window. */
  onClose(): void {
    // Ends the tutorial's step, if it has asked for this tap.
    guideDone();
    if (!this.isPageOpen) {
      this.closeInterfaceAndRestore();
      return;
    }
    this.view.setPage('Herodetail', View.OVERVIEW);
    this.bodies.setAside(false);
    // While the page was open, changes of money and items did not redraw the list.
    this.onLstAndBodyC();
    this.links.requestWarGodState();
  }

  /** Keeps the shown unit and page for the player's return, and removes the marks of new units. */
  override onHide(): void {
    // The window opens again with this unit and this page when the player returns to it.
    const { heroTransData: record } = this;
    record.selectID = Number(this.onShowHeroData?.id) || 0;
    record.type = this.showType;
    record.back = true;
    record.tab = this.isPageOpen ? this.pages.numberOfOpenPage : 0;
    super.onHide();
    this.pages.onHide();

    // The player has seen the new units now: their marks disappear.
    HeroData.newHeroID = CampData.inst.newArmyID = 0;
    HeroData.newActiveHeroID = {};
    CampData.inst.newActiveArmyID = {};

    // Floating texts about changed attributes appear only for the hero `upDataHeroId`, while his page is open.
    HeroData.inst.upDataHeroId = 0;
    CommonLabelController.clearData();
    this.object_1.onhide();
    this.bodies.clear();
    this.unfreezeControls();
  }

  protected override stopListening(): void {
    super.stopListening();
    this.gains.stopListening();
    this.links.stopListening();
  }

  // The list of units

  private get list(): UnitList {
    return this.picker.list;
  }

  private get kind(): UnitState {
    return this.picker.selectedState;
  }

  /** Reloads the list after the player has changed a filter: job, country or owned units only. */
  changeJob(): void {
    this.picker.listAnew();
    this.select(this.list.getIndexById(Number(this.onShowHeroData?.id)));
  }

  /**
   * Redraws the list and the large hero with his troops after the player's units have changed. The selected unit stays.
   */
  private onLstAndBodyC(): void {
    const id = Number(this.onShowHeroData?.id);
    this.picker.getListRefresh();
    this.onShowHeroData = this.picker.keepSelected(this.list.getIndexById(id));
    // The shown unit may have just been activated, and then has tabs.
    this.pages.refreshLstTap();
    this.onBodyRender();
  }

  /** Called when the player taps an icon of the list: the tapped unit slides in from its side of the list. */
  private onClickItem(): void {
    const { index } = this.picker;
    const shownIndex = this.list.getIndexById(Number(this.onShowHeroData?.id));
    if (this.list.stateAt(index) === 'owned') {
      // Ends the tutorial's step, if it has asked for this tap.
      guideDone();
      // The icon of a new unit is marked until the player taps it.
      const newUnits = this.showsTroops ? CampData.inst.newActiveArmyID : HeroData.newActiveHeroID;
      delete newUnits[this.list.units[index].id];
      this.picker.redrawRedDots();
    }
    const slideDirection = Math.sign(index - shownIndex) as Direction;
    this.select(index, slideDirection);
  }

  /** Position of the unit that an arrow leads to. An open page only leads to units that have this page too. */
  private neighbourIndex(by: -1 | 1): number {
    const { list, picker, heroTransData } = this;
    return this.isPageOpen
      ? list.stepOnPage(picker.index, by, heroTransData.getHeroArray)
      : list.step(picker.index, by, false);
  }

  /** Shows the previous or next unit. */
  private showNeighbour(by: -1 | 1): void {
    if (!this.list.units.length) return;
    this.select(this.neighbourIndex(by), by);
    guideDone();
  }

  /**
   * Shows the hero or troop type at a position of the list, which slides in from a side (`direction`) or appears at
   * once. An open page then shows this unit too.
   */
  private select(index: number, direction: Direction = 0): void {
    const slidesIn = direction !== 0;
    const unit = this.picker.select(index, slidesIn);
    this.onShowHeroData = unit;
    if (unit) this.presentUnit(unit, direction);
    this.showUnit();
    if (unit && this.isPageOpen) this.selectHaveIndex();
  }

  /** Lets the large picture of a unit appear, with its voice, and fills the tabs for this unit. */
  private presentUnit(unit: Unit, direction: Direction): void {
    if (direction) this.showMask();
    this.bodies.show(unit, this.kind === 'owned', direction, () => this.unfreezeControls());
    // Own heroes introduce themselves. For other units, only stops the voice of the previous hero.
    const isOwnHero = this.kind === 'owned' && !this.showsTroops;
    if (isOwnHero) QF_SoundManager.playHeroShowSound(unit.id);
    else QF_SoundManager.stopSoundByFlag(SoundType.HERO);
    this.gains.storeValues();
    this.pages.refreshLstTap();
  }

  /**
   * Covers the window briefly while the next unit slides in. Until it has arrived, only the arrows react to taps, so
   * that the player can browse quickly.
   */
  private showMask(): void {
    const { view } = this;
    const isArrow = (name: string) => ARROWS.some((arrow) => arrow.name === name);
    const controls = view.children.filter(({ name, touchable }) => touchable && !isArrow(name));
    for (const control of controls) control.touchable = false;
    this.frozenChildren.push(...controls);

    const mask = view.getChild('mask');
    mask.visible = true;
    view.playTransition(
      'ani_mask',
      Callback.of(null, () => (mask.visible = false)),
    );
  }

  private unfreezeControls(): void {
    for (const control of this.frozenChildren.splice(0)) control.touchable = true;
  }

  /** Draws everything around the picture of the selected unit; hides it if no unit matches the filters. */
  private showUnit(): void {
    const { view, onShowHeroData: unit } = this;
    const hasUnit = !!unit;
    this.bodies.shownBody.visible = hasUnit;
    for (const name of ['heroName', 'heroSkill', 'font_btn', 'next_btn'] as const)
      view.getChild(name).visible = hasUnit;

    // An owned unit can be raised, another one activated. For a hero, a bar shows how many souls this needs.
    const isOwned = this.kind === 'owned';
    const isMissing = hasUnit && !isOwned;
    const isMissingHero = isMissing && !this.showsTroops;
    view.getChild('btn_UpLevel').visible = view.getChild('com_power').visible = isOwned;
    view.getChild('btn_Active').visible = isMissing;
    view.getChild('com_suiBar').visible = isMissingHero;
    // Line-ups (recommended teams) contain only heroes: hide the button for troop types.
    view.getChild('btn_herolineup').visible = !this.showsTroops;
    // Compares the player's souls of this hero with the number that activates him.
    if (isMissingHero) suiNum(view.getChild('com_suiBar'), unit as MissingHero);

    // Draws name, attributes and skills.
    if (unit) this.getObject(unit);
    this.gains.power();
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
    this.links.refreshPic();
    this.links.refreshVist();
    this.btnArrowRP();
    const { hero } = this;
    const { shownBody } = this.bodies;
    shownBody.getChild('btn_change').showRedPoint(!!hero && canImproveTroops(hero), 0, -14, 4);
    shownBody.getChild('btn_add').showRedPoint(!!hero && needsTroops(hero), 0, -14, 4);
  }

  /** Shows a red dot on each arrow that leads to a unit with a red dot. */
  private btnArrowRP(): void {
    if (!this.list.units.length) return;
    for (const { name, by, dotX } of ARROWS) {
      const neighbour = this.neighbourIndex(by);
      const hasRedDot = neighbour !== this.picker.index && this.picker.getHeroInfoByIdx(neighbour);
      this.view.getChild(name).showRedPoint(hasRedDot, 0, dotX, ARROW_DOT_Y);
    }
  }

  // Tabs and their pages

  /**
   * Opens the page of a tab, counted from 1; 0 opens the first tab. With `preferQuality`, opens the quality page
   * instead if the hero's quality can rise. Only units that the player owns have pages.
   */
  changePage(position: number, preferQuality = false): void {
    const hasPages = this.kind === 'owned' && this.pages.tabNumData.length > 0;
    if (!hasPages) return;
    // The player no longer looks for a hero who could lead certain troops.
    this.bindArmyID = 0;
    this.view.getChild('lst_uptabHero').visible = !this.showsTroops;
    this.view.getChild('lst_uptabCamp').visible = this.showsTroops;
    this.pages.selectTab(this.indexOfTab(position, preferQuality));
    this.view.setPage('Herodetail', View.PAGE);
    // The large picture of the unit makes room for the page.
    this.bodies.setAside(true);
    // Shows the page of the selected tab and hides all others.
    this.selectHaveIndex();
    this.showRedDots();

    if (!SysGameConfig.GUIDE_ONGOING) return;
    GameEventManager.event(GameEventType.GUIDE_PLAYANIMATION);
    GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESS);
    // The tutorial points at the page, so it must wait until the page has stopped moving.
    timer.once(PAGE_SLIDE_MS, this, guideDone);
  }

  private indexOfTab(position: number, preferQuality: boolean): number {
    const { hero } = this;
    const { tabNumData: pageIds } = this.pages;
    const qualityIndex = pageIds.indexOf(FunctionManageIdx.HERO_QUALITYID);
    if (preferQuality && qualityIndex >= 0 && hero && HeroData.isQualityLevelUp(hero)) return qualityIndex;
    if (this.isUpStar) return Math.max(0, pageIds.indexOf(STAR_TAB[this.mode]));
    return clamp(position - 1, 0, pageIds.length - 1);
  }

  /** Shows the page of the selected tab and hides all others. */
  private selectHaveIndex(): void {
    const pageId = this.pages.showSelected();
    if (pageId === undefined) return;
    // From now on, floating texts show how the attributes of this hero or troop type change.
    this.gains.getLastAttribute();
    if (this.hero) HeroData.inst.upDataHeroId = this.hero.id;
    // The first visit to a hero's union page removes the red dot of its tab.
    if (this.hero && pageId === FunctionManageIdx.HERO_UNION && saveUnionVisit(this.hero.uid))
      this.pages.refreshLstTap();

    // Pages with phantom cards lead to the making of such cards.
    const phantomFeature = this.showsTroops ? FunctionManageIdx.ARMY_PHANTOM : FunctionManageIdx.HERO_PHANTOM;
    const canMakePhantoms = pageId === PHANTOM_TAB[this.mode] && FunctionManage.inst.IsOpen(phantomFeature);
    this.view.setPage('c_manufacture', canMakePhantoms);
  }

  /** Called when a page leads to another page of the same hero, for example to his level. */
  gotoLabel(functionId: number): void {
    if (!this.isPageOpen) return;
    this.pages.selectTab(Math.max(0, this.pages.tabNumData.indexOf(functionId)));
    this.selectHaveIndex();
  }

  // Updating the shown unit and its pages

  /** Replaces the shown unit by its current data. */
  private reloadUnit(): void {
    const id = Number(this.onShowHeroData?.id);
    const currentData = this.showsTroops ? CampData.inst.getCamp(id) : HeroData.getHeroById(id);
    if (!currentData || this.kind !== 'owned') return;
    const { ActiveData: ownedUnits } = this.list.groups;
    const index = ownedUnits.findIndex((unit) => unit.id === id);
    if (index >= 0) ownedUnits[index] = currentData;
    this.onShowHeroData = currentData;
    // Redraws name, attributes and skills.
    this.getObject(currentData);
  }

  /** Redraws what an event or a reply has changed in the window. */
  private applyChanges(changes: WindowChanges): void {
    // Redraws the list and the large hero with his troops.
    if (changes.list) this.onLstAndBodyC();
    this.reloadUnit();
    if (this.isPageOpen) {
      const changed = this.showsTroops ? changes.troop : changes.hero;
      const { selectedPageId } = this.pages;
      // The page plays an animation for some values of `mode`.
      if (changed?.pages.includes(selectedPageId)) this.pages.refreshPage(selectedPageId, changed.mode);
      this.pages.refreshLstTap();
    }
    // Shows the changed attributes of a troop type as floating texts.
    if (changes.attributes) this.gains.getXiLianTips();
    this.gains.power();
  }

  /** After a reconnection the server sends all heroes again: the open page may show outdated data. */
  private onHeroesReceived(isWholeList: number): void {
    if (isWholeList && this.isPageOpen) this.pages.refreshPage(this.pages.selectedPageId, false);
  }

  /**
   * Called when the player's money, items, heroes or troops have changed. The overview draws its list again, an open
   * page its costs and red dots.
   */
  protected override belongingsChanged(): void {
    if (!this.isPageOpen) this.onLstAndBodyC();
    else {
      const { _CurrSelectPart: openPage } = this.pages;
      // Draws the costs of the open page, in items and in silver.
      openPage?.refreshItem?.();
      openPage?.UpdataSilver?.();
      this.pages.refreshLstTap();
      this.showRedDots();
    }
  }

  /** Some red dots are hidden for the rest of the day once the player has seen them, and return on a new day. */
  protected override onNewDay(): void {
    this.belongingsChanged();
  }

  private FatecutDown(): void {
    if (this.isPageOpen) this.pages._CurrSelectPart?.cutDown?.();
  }

  /**
   * Shows what the troop type `troopId` has gained with its new star. The window may show another troop type by now.
   */
  private refreshArmyStar(troopId: number): void {
    if (!this.showsTroops) return;
    this.applyChanges({ troop: { pages: [STAR_TAB.troop] }, list: true });
    const troop = CampData.inst.getCamp(troopId);
    if (troop) showNewStar(troop);
    this.gains.getLastAttribute();
  }

  // Switching between a hero and his troops

  /**
   * Changes from the shown hero to his troops (`mode` 'troop') or from troops to their hero ('hero'), or to the unit
   * `requestedId`. If a page was open, the first page of the new unit opens.
   */
  private changeMode(mode: Mode, requestedId = 0): void {
    const toTroops = mode === 'troop';
    if (toTroops && !FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.HOME_CAMP)) return;
    guideDone();
    const partner = toTroops ? this.hero?.itArmy : this.troop?.ithero;
    const specialId = requestedId || partner || 0;

    this.showType = toTroops ? ShownUnits.TROOPS : ShownUnits.HEROES;
    // The player no longer looks for a hero who could lead certain troops.
    if (toTroops) this.bindArmyID = 0;
    // The large pictures of the hero and his troops change places.
    this.bodies.threeChnage(mode);
    this.picker.initIconList(mode);

    const wasPageOpen = this.isPageOpen;
    this.view.playTransition(wasPageOpen ? 'ani_heroArmyChange2' : 'ani_heroArmyChange');
    // Closes the page, because `select` would also show a page of the new unit.
    if (wasPageOpen) this.view.setPage('Herodetail', View.OVERVIEW);
    this.select(this.list.getIndexById(specialId));
    const hasPages = this.kind === 'owned';
    if (wasPageOpen && hasPages) this.changePage(FIRST_TAB);
    else this.bodies.setAside(false);
  }

  /**
   * Called when the player looks for a hero who could lead a troop type (`armyId`; 0 for the shown one). Shows a hero
   * without troops, and offers him this troop type when the player taps the button for troops.
   */
  private gotoOhterHero(isButtonHighlighted: boolean, range: HeroRange, armyId: number): void {
    if (!this.showsTroops) return;
    const { onShowHeroData: shownTroop } = this;
    const offeredTroop = armyId || Number(shownTroop?.id);
    // Prefers a hero who fights at the requested range. For any range, takes the strongest idle hero.
    const heroId =
      range === HeroRange.ANY
        ? HeroData.getHeroState()
        : getSameJobHero(range === HeroRange.CLOSE, findHeroArray(this.heroTransData));
    if (this.isPageOpen) this.onClose();
    this.changeMode('hero', heroId);
    // The window for choosing troops highlights this troop type.
    this.bindArmyID = offeredTroop;
    if (isButtonHighlighted) this.highlightTroopButton();
  }

  private chooseTroops(): void {
    openPanel(PanelManageIdx.HERO_GET_ARMY, { heroData: this.onShowHeroData, armyID: this.bindArmyID });
  }

  /** Highlights the button that gives the hero troops. */
  private highlightTroopButton(): void {
    ManageBasis.TweenEffect.createFrameAni(this.bodies.shownBody.getChild('btn_add'), this.view, 500);
  }

  /** If a troop type has no hero yet, offers to open the page of a strong hero without troops, who could lead it. */
  private showMessageFromUnderUI(): void {
    const heroWithoutTroops = HeroData.HeroGetArmyNum() ? getFiveHero() : 0;
    if (heroWithoutTroops) timer.once(QUESTION_DELAY_MS, this, this.getMessage, [heroWithoutTroops]);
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
    this.select(this.list.getIndexById(heroId));
    this.highlightTroopButton();
  }

  /** Called when a hero has taken over troops. If they have support, a window shows how well he suits them. */
  private showPanelSupPop(heroId: number, armyId: number): void {
    const isSupportOpen = FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP_SUP);
    const armyData = CampData.inst.getCamp(armyId);
    const hasSupport = isSupportOpen && !!armyData && armyData.star >= numberSetting(Setting.SUPPORT_STAR);
    if (hasSupport) openPanel(PanelManageIdx.CAMP_BIND_SUCESS, { armyData, heroData: HeroData.getHeroById(heroId) });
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
    this.select(this.list.getIndexById(heroId));
  }

  getHeroComRedp(): UiObject | null {
    return this.picker.firstWithRedDot;
  }

  getHeroTabIdxById(functionId: number): number {
    return this.pages.tabNumData.indexOf(functionId);
  }
}

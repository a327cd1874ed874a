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
import { stage } from '../../../engine/Stage';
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
import { HeroAndCampUIData, HeroRange } from './HeroAndCampUIData';
import { HeroUI_Label } from './HeroUI_Label';
import { HeroUI_SkillCombine } from './HeroUI_SkillCombine';
import { activate, askRebirth, suiNum } from './recruiting';
import { type ChangedPages, EVENTS, REPLIES, type WindowChanges } from './routing';
import { showNewStar } from './troopStar';
import { UnitBodies } from './UnitBodies';
import { getIconRed, canImproveTroops, needsTroops } from './unitIcon';
import type { Kind, MissingHero, Mode, Unit, UnitList } from './unitList';
import { UnitPicker } from './UnitPicker';
import { drawHeroTab, drawTroopTab, type UnitTab } from './unitTab';
import { MessageBoxKind } from '../../../core/MessageBoxKind';
import { clamp } from '../../../engine/clamp';
import { WarGodRequest } from '../../../player/WarGodRequest';

const { API } = Proto;

const NEEDS_TROOPS_TEXT = 201212;
const POWER_DELAY_MS = 100;
/** Argument of `changePage`: opens the page of the first tab. */
const FIRST_TAB = 1;
const PAGE_SLIDE_MS = 300;
const POWER_PLACEHOLDER = '2,222';
const TROOP_PHANTOM_TAB = 4;
const STAR_TAB = { hero: FunctionManageIdx.HERO_ASCEND_STAR, troop: 1 };
const OPENED_UNION_KEY = 'local';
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

/** The window that shows and trains heroes and troop types: an overview, and one page for each way to train them. */
export class HeroAndCampUI extends QF_Dialog<'Hero3/HeroUI'> implements PageHost {
  static _inst: HeroAndCampUI | null = null;

  /** Whether the window shows heroes or troop types. */
  showType: number = ShownUnits.HEROES;
  /** If true, `changePage` opens the star page, whatever tab it is asked for. */
  isUpStar = false;
  /** Id of the troop type for which the player looks for a hero; 0 for none. */
  bindArmyID = 0;
  /** Ids of the pages that have a tab, in the order of the tabs. */
  tabNumData: number[] = [];
  /** The selected hero or troop type. */
  onShowHeroData: Unit | undefined;
  /** The open page. */
  _CurrSelectPart: HeroPage | TroopPage | null = null;
  readonly SelectPartIns = new Map<number, HeroPage>();
  readonly SelectCampIns = new Map<number, TroopPage>();
  heroTransData = new HeroAndCampUIData();
  /** Power of the selected unit before the next change. */
  templateHeroStrength = 0;
  /** Attributes of the selected troop type before the next change. */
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

  private get showsTroops(): boolean {
    return this.showType !== ShownUnits.HEROES;
  }

  private get mode(): Mode {
    return this.showsTroops ? 'troop' : 'hero';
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
    return this.view.findController('Herodetail')?.selectedIndex === View.PAGE;
  }

  get talentMask(): UiObject {
    return this.view.getChild('mask_talent');
  }

  /**
   * Only the arrows react to taps while the next hero or troop type slides in, so that the player can browse quickly.
   */
  private freezeControls(): void {
    const isArrow = (name: string) => ARROWS.some((arrow) => arrow.name === name);
    const controls = this.view.children.filter(({ name, touchable }) => touchable && !isArrow(name));
    for (const control of controls) control.touchable = false;
    this.frozenChildren.push(...controls);
  }

  private unfreezeControls(): void {
    for (const control of this.frozenChildren.splice(0)) control.touchable = true;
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
    this.resetWindow();
    this.listen();
    this.init(opening);
    this.requestWarGodState();
    return true;
  }

  /** Removes what the window has kept since it was last open. */
  private resetWindow(): void {
    this.isUpStar = false;
    // `cantRfresh` is true while the player waits for the result of a refinement.
    CampData.inst.cantRfresh = false;
    HeroAndCampUI._inst = this;
    // Puts the large pictures back into the middle.
    this.bodies.recoverCom(this.mode);
    const { object_1: nameAndAttributes } = this;
    nameAndAttributes.ondisplay();
  }

  /** Requests the state of the war god, whom the heroes unlock with their power. The reply updates his button. */
  private requestWarGodState(): void {
    PlayerLogic.sendWuShengUpgrade(WarGodRequest.GET_STATE);
  }

  /** Selects the unit that `record` asks for, and opens the page if it asks for one. */
  private init(record: HeroAndCampUIData): void {
    this.bindArmyID = seeksHeroForTroops(record) ? record.bindArmyID : 0;
    this.showOverview();
    this.picker.initIconList(this.mode);
    const seletOutHeroID = this.requestedUnit(record);
    this.select(seletOutHeroID ? this.list.getIndexById(seletOutHeroID) : this.defaultIndex(record));
    this.openTab(record);
    this.suggestTroops(record, !!seletOutHeroID);
  }

  /**
   * Position of the unit that is selected if `record` asks for none. Only owned units have pages, but the list starts
   * with units that are ready to be activated.
   */
  private defaultIndex({ tab: requestedTab }: HeroAndCampUIData): number {
    return requestedTab ? this.list.firstOwned : 0;
  }

  /** Id of the unit that `record` asks for; 0 for none. A player who returns to the window sees the unit he left. */
  private requestedUnit(record: HeroAndCampUIData): number {
    if (record.back) return Number(record.selectID);
    return firstUnit(record, this.mode, this.list.groups, getIconRed);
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

  /** Opens the page that `record` asks for, once. */
  private openTab(record: HeroAndCampUIData): void {
    const jumpTab = record.tab || 0;
    record.tab = 0;
    if (jumpTab && this.kind === 'owned') this.changePage(this.positionOfTab(jumpTab));
  }

  /**
   * Position of a requested page among the tabs, from 1. `requestedTab` counts from 1 too: hero pages by their place in
   * `HERO_FUNCTION_LEVEL`, troop pages by their id. Some of these pages may not have a tab yet.
   */
  private positionOfTab(requestedTab: number): number {
    const index = requestedTab - 1;
    const pageId = this.showsTroops ? index : GameDataConfig.HERO_FUNCTION_LEVEL[index];
    // A number beyond the list leads to the last tab.
    if (pageId === undefined) return this.tabNumData.length;
    // 0 for a page that the player has not unlocked yet: `changePage` then opens the first one.
    return this.tabNumData.indexOf(pageId) + 1;
  }

  /**
   * Highlights the button that gives the hero troops if the window was opened for this. If the player has opened the
   * heroes from the main bar, offers him a hero who still needs troops.
   */
  private suggestTroops(record: HeroAndCampUIData, isUnitRequested: boolean): void {
    const isHeroRequested = isUnitRequested && !this.showsTroops;
    if (record.isShowGuideFrame || (record.isShowBindArmyAni && isHeroRequested)) this.highlightTroopButton();
    record.isShowGuideFrame = record.isShowBindArmyAni = false;
    if (record.FromMainUnder && !record.back && !this.showsTroops) this.showMessageFromUnderUI();
  }

  /** Registers the listeners of the window. `EVENTS` and `REPLIES` name what is redrawn after an event or a reply. */
  private listen(): void {
    for (const [event, changes] of EVENTS) GameEventManager.on(event, this, this.applyChanges, [changes]);
    for (const [code, changes] of REPLIES) GameEventManager.onMsg(code, this, this.applyChanges, [changes]);
    this.listenForHeroes();
    this.listenForTroops();
    this.listenForButtons();
  }

  private listenForHeroes(): void {
    GameEventManager.on(GameEventType.HERO_ACTIVE, this, this.onHeroesReceived);
    GameEventManager.on(GameEventType.HERO_TALENT_POWER, this, this.talentPower);
    GameEventManager.on(GameEventType.HERO_CAMP_GOTOPAGE, this, this.gotoLabel);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, this.onBodyRender);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.FatecutDown);
  }

  private listenForTroops(): void {
    GameEventManager.on(GameEventType.CAMP_SOLDIER_STAR, this, this.refreshArmyStar);
    GameEventManager.on(GameEventType.CAMP_REFRESH_PROP, this, this.getLastAttribute);
    GameEventManager.on(GameEventType.ARMY_GET_HERO_EVENT, this, this.gotoOhterHero);
    GameEventManager.on(GameEventType.HERO_BIND_SUP, this, this.showPanelSupPop);
  }

  /** Events that change the buttons of the war god, the picture book and the visits. */
  private listenForButtons(): void {
    GameEventManager.on(GameEventType.HERO_WUSHENG_UPDATE, this, this.wushegnCombine);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerWushengUpgradeReq, this, this.wushegnCombine);
    GameEventManager.onMsg(API.ProtoHero_HeroUpgradePictureReq, this, this.refreshPic);
    GameEventManager.onMsg(API.ProtoInstance_InstanceGetInstInfoReq, this, this.refreshVist);
  }

  override resize(): void {
    super.resize();
    this.coverNotch();
    this.bodies?.changeCom();
  }

  /** Lets the picture behind the hero cover the whole stage. The rest of the window stays between the notches. */
  private coverNotch(): void {
    const { view } = this;
    const background = view.getChild('HeroBody').getChild('HeroBgLoad');
    background.x = -this.leftNotchOffset / view.scaleX;
    background.width = stage.width / view.scaleX;
  }

  /** Closes the open page; on the overview closes the window. */
  onClose(): void {
    guideDone();
    if (!this.isPageOpen) {
      this.closeInterfaceAndRestore();
      return;
    }
    this.view.setPage('Herodetail', View.OVERVIEW);
    this.bodies.setAside(false);
    // While the page was open, changes of money and items did not redraw the list.
    this.onLstAndBodyC();
    this.requestWarGodState();
  }

  /** Stores what is shown, because the player may return to this window. */
  override onHide(): void {
    this.saveSelection();
    super.onHide();
    for (const page of this.createdPages) page.onHide();
    this.forgetNewUnits();
    this.hideAttributeTexts();
    const { object_1: label } = this;
    label.onhide();
    this.bodies.clear();
    this.unfreezeControls();
  }

  /** Removes the marks of new units, which the player has seen now. */
  private forgetNewUnits(): void {
    HeroData.newHeroID = CampData.inst.newArmyID = 0;
    HeroData.newActiveHeroID = {};
    CampData.inst.newActiveArmyID = {};
  }

  /** Floating texts about changed attributes appear only for the hero `upDataHeroId`, while his page is open. */
  private hideAttributeTexts(): void {
    HeroData.inst.upDataHeroId = 0;
    CommonLabelController.clearData();
  }

  /** Stores the shown unit and page in the record, with which the window opens again when the player returns to it. */
  private saveSelection(): void {
    const { heroTransData: record, onShowHeroData: unit } = this;
    record.selectID = Number(unit?.id) || 0;
    record.type = this.showType;
    record.back = true;
    record.tab = this.isPageOpen ? this.numberOfOpenTab : 0;
  }

  /** The number with which a record asks for the open page. `positionOfTab` is the inverse function. */
  private get numberOfOpenTab(): number {
    const pageId = this.tabNumData[this.tabs.selectedIndex];
    const index = this.showsTroops ? pageId : GameDataConfig.HERO_FUNCTION_LEVEL.indexOf(pageId);
    return index + 1;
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
    this.refreshLstTap();
    this.onBodyRender();
  }

  /** Called when the player taps an icon of the list: the tapped unit slides in from its side of the list. */
  private onClickItem(): void {
    const { index } = this.picker;
    const shownIndex = this.list.getIndexById(Number(this.onShowHeroData?.id));
    if (this.list.kindAt(index) === 'owned') {
      guideDone();
      this.removeNewMark(this.list.units[index].id);
    }
    const slideDirection = Math.sign(index - shownIndex) as Direction;
    this.select(index, slideDirection);
  }

  /** The icon of a new unit is marked until the player taps it. */
  private removeNewMark(unitId: number): void {
    const newUnits = this.showsTroops ? CampData.inst.newActiveArmyID : HeroData.newActiveHeroID;
    delete newUnits[unitId];
    this.picker.redraw();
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
    const stepFrom = (position: number) => list.step(position, by, isPageOpen);
    const neighbour = stepFrom(index);
    // The player may have selected a hero outside the team before he opened the page.
    const staysInTeam = isPageOpen && this.isOfTeam(index);
    return staysInTeam ? this.firstOfTeam(neighbour, stepFrom) : neighbour;
  }

  /** The first hero of the team, from the position `start` on. If the player no longer owns any, returns `start`. */
  private firstOfTeam(start: number, stepFrom: (position: number) => number): number {
    let candidate = start;
    do {
      if (this.isOfTeam(candidate)) return candidate;
      candidate = stepFrom(candidate);
    } while (candidate !== start);
    return start;
  }

  /** Whether the unit at a position of the list belongs to the team that the window was opened to improve. */
  private isOfTeam(index: number): boolean {
    return this.heroTransData.getHeroArray.includes(this.list.units[index].id);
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
    // The mask also freezes the controls until the unit has arrived.
    if (direction) this.showMask();
    this.bodies.show(unit, this.kind === 'owned', direction, () => this.unfreezeControls());
    this.playVoice(unit);
    this.storePowerAndAttributes();
    this.refreshLstTap();
  }

  /** Stores the present power and attributes of the unit. Later changes are shown as a difference from them. */
  private storePowerAndAttributes(): void {
    this.templateHeroStrength = this.ownedUnit?.power ?? 0;
    this.getLastAttribute();
  }

  /** Own heroes introduce themselves. For other units, only stops the voice of the previous hero. */
  private playVoice(unit: Unit): void {
    const isOwnHero = this.kind === 'owned' && !this.showsTroops;
    if (isOwnHero) QF_SoundManager.playHeroShowSound(unit.id);
    else QF_SoundManager.stopSoundByFlag(SoundType.HERO);
  }

  /** Covers the window briefly while the next unit slides in. */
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

  /** Draws everything around the picture of the selected unit; hides it if no unit matches the filters. */
  private showUnit(): void {
    const { view, onShowHeroData: unit } = this;
    const hasUnit = !!unit;
    this.bodies.shownBody.visible = hasUnit;
    for (const name of ['heroName', 'heroSkill', 'font_btn', 'next_btn'] as const)
      view.getChild(name).visible = hasUnit;
    this.showButtons();
    if (unit) this.getObject(unit);
    this.power();
    this.showRedDots();
  }

  /** An owned unit can be raised, another one activated. For a hero, a bar shows how many souls this needs. */
  private showButtons(): void {
    const { view, onShowHeroData: unit } = this;
    const isOwned = this.kind === 'owned';
    const isMissing = !!unit && !isOwned;
    const isMissingHero = isMissing && !this.showsTroops;
    view.getChild('btn_UpLevel').visible = view.getChild('com_power').visible = isOwned;
    view.getChild('btn_Active').visible = isMissing;
    view.getChild('com_suiBar').visible = isMissingHero;
    // Line-ups (recommended teams) contain only heroes: hide the button for troop types.
    view.getChild('btn_herolineup').visible = !this.showsTroops;
    if (isMissingHero) suiNum(view.getChild('com_suiBar'), unit as MissingHero);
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
    const { shownBody } = this.bodies;
    shownBody.getChild('btn_change').showRedPoint(!!hero && canImproveTroops(hero), 0, -14, 4);
    shownBody.getChild('btn_add').showRedPoint(!!hero && needsTroops(hero), 0, -14, 4);
  }

  private refreshPic(): void {
    this.view.getChild('btn_picture').showRedPoint(PictureBookLogic.getOutBool());
  }

  private refreshVist(): void {
    this.view.getChild('btn_herovisit').showRedPoint(HeroData.isHadVist());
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
    return this.view.getChild(this.showsTroops ? 'lst_uptabCamp' : 'lst_uptabHero');
  }

  /**
   * Fills `tabNumData` with the tabs that have a page: values of `FunctionManageIdx` for a hero, tab numbers for a
   * troop type.
   */
  private refreshLstTap(): void {
    const { hero, troop } = this;
    if (hero) this.tabNumData = HeroData.btnSelectVis(hero).filter((id) => heroPages.has(id));
    else if (troop) this.tabNumData = troopTabs(troop);
    else return;
    this.tabs.numItems = this.tabNumData.length;
  }

  private drawTab(index: number, tab: UnitTab): void {
    const { hero, troop } = this;
    if (hero) drawHeroTab(tab, this.tabNumData[index], hero);
    else if (troop) drawTroopTab(tab, this.tabNumData[index], troop);
  }

  /**
   * Opens the page of a tab, counted from 1; 0 opens the first tab. With `preferQuality`, opens the quality page
   * instead if the hero's quality can rise. Only units that the player owns have pages.
   */
  changePage(position: number, preferQuality = false): void {
    const hasPages = this.kind === 'owned' && this.tabNumData.length > 0;
    if (!hasPages) return;
    // The player no longer looks for a hero who could lead certain troops.
    this.bindArmyID = 0;
    this.view.getChild('lst_uptabHero').visible = !this.showsTroops;
    this.view.getChild('lst_uptabCamp').visible = this.showsTroops;
    this.selectTab(this.indexOfTab(position, preferQuality));
    this.view.setPage('Herodetail', View.PAGE);
    // The large picture of the unit makes room for the page.
    this.bodies.setAside(true);
    // Shows the page of the selected tab.
    this.selectHaveIndex();
    this.showRedDots();
    if (SysGameConfig.GUIDE_ONGOING) this.continueTutorial();
  }

  private selectTab(index: number): void {
    this.tabs.selectedIndex = index;
    this.tabs.scrollToView(index);
  }

  private indexOfTab(position: number, preferQuality: boolean): number {
    const { hero, tabNumData: pageIds } = this;
    const qualityIndex = pageIds.indexOf(FunctionManageIdx.HERO_QUALITYID);
    if (preferQuality && qualityIndex >= 0 && hero && HeroData.isQualityLevelUp(hero)) return qualityIndex;
    if (this.isUpStar) return Math.max(0, pageIds.indexOf(STAR_TAB[this.mode]));
    return clamp(position - 1, 0, pageIds.length - 1);
  }

  private continueTutorial(): void {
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

  /** Pages are created when the player opens them for the first time. `make` is undefined if there is no such page. */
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
    const pageId = this.selectedPageId();
    if (pageId === undefined) return;
    const openPage = this.pageOf(pageId);
    if (!openPage) return;
    for (const page of this.createdPages) page.visible = page === openPage;
    this._CurrSelectPart = openPage;
    this.updatePage(pageId);
    this.prepareAttributeTexts();
    const { hero } = this;
    if (hero && pageId === FunctionManageIdx.HERO_UNION) this.saveUnionVisit(hero.uid);
    const hasPhantomButton = this.canMakePhantoms(pageId);
    this.view.setPage('c_manufacture', hasPhantomButton);
  }

  /** Function id of the selected tab, or of the first one if none is selected. */
  private selectedPageId(): number | undefined {
    const { tabNumData: pageIds, tabs } = this;
    return pageIds[Math.max(0, tabs.selectedIndex)] ?? pageIds[0];
  }

  /** From now on, floating texts show how the attributes of this hero or troop type change. */
  private prepareAttributeTexts(): void {
    this.getLastAttribute();
    if (this.hero) HeroData.inst.upDataHeroId = this.hero.id;
  }

  private get createdPages(): (HeroPage | TroopPage)[] {
    return [...this.SelectPartIns.values(), ...this.SelectCampIns.values()];
  }

  /** Whether the open page shows phantom cards, and the player has unlocked the making of such cards. */
  private canMakePhantoms(pageId: number): boolean {
    const { HERO_PHANTOM, ARMY_PHANTOM } = FunctionManageIdx;
    if (this.showsTroops) return pageId === TROOP_PHANTOM_TAB && FunctionManage.inst.IsOpen(ARMY_PHANTOM);
    return pageId === HERO_PHANTOM && FunctionManage.inst.IsOpen(HERO_PHANTOM);
  }

  /** Saves that the player has opened a hero's union page: this removes the red dot of its tab. */
  private saveUnionVisit(uid: number): void {
    if (Number(GameLocalStorage.getItem(OPENED_UNION_KEY + uid))) return;
    GameLocalStorage.setItem(OPENED_UNION_KEY + uid, String(CharData.time));
    this.refreshLstTap();
  }

  /** Called when a page leads to another page of the same hero, for example to his level. */
  gotoLabel(functionId: number): void {
    if (!this.isPageOpen) return;
    this.selectTab(Math.max(0, this.tabNumData.indexOf(functionId)));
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
      this.updateChangedPage(this.showsTroops ? changes.troop : changes.hero);
      this.refreshLstTap();
    }
    // Shows the changed attributes of a troop type as floating texts.
    if (changes.attributes) this.getXiLianTips();
    this.power();
  }

  /** Updates the open page if its data has changed. The page plays an animation for some values of `mode`. */
  private updateChangedPage(changed: ChangedPages | undefined): void {
    const openPageId = this.tabNumData[this.tabs.selectedIndex];
    if (changed?.pages.includes(openPageId)) this.updatePage(openPageId, changed.mode);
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

  /** Shows the power of the selected unit. If it has risen, an animation shows the gain. */
  power(): void {
    const unit = this.ownedUnit;
    if (!unit) return;
    const { power: powerNow } = unit;
    const powerText = powerNow ? ComFunConfig.frameValue2(powerNow) : POWER_PLACEHOLDER;
    this.view.getChild('com_power').getChild('text_power').text = powerText;
    // `talentPower` shows the gain of new talents when all of them have lit up.
    const isGainShownLater = Requests.isOpen(API.ProtoHero_HeroActivateTalentReq, unit.uid);
    if (!powerNow || isGainShownLater) return;
    const { templateHeroStrength: previousPower } = this;
    this.templateHeroStrength = powerNow;
    const hasRisen = previousPower > 0 && powerNow > previousPower;
    if (hasRisen) this.showGain(unit, previousPower);
  }

  /**
   * Animates the gain in power of a unit. For the player's five strongest heroes, the gain of his whole team appears
   * instead (`PowerUpDataShow`), except after a rebirth.
   */
  private showGain(unit: HeroDataClass | ArmyClassData, previousPower: number): void {
    const isReborn = HeroData.rebirthUID === unit.uid;
    if (!isReborn && HeroData.isBestFive2(unit.id)) return;
    timer.once(POWER_DELAY_MS, this, PlayerLogic.HeroPowerUpDataShow, [previousPower, unit.power]);
    if (isReborn) HeroData.rebirthUID = 0;
  }

  /** Called when new talents begin to light up, which takes `delay` milliseconds. Then shows the gain in power. */
  private talentPower(delay: number): void {
    const unit = this.ownedUnit;
    const { templateHeroStrength: previousPower } = this;
    const powerNow = unit?.power ?? 0;
    this.showPowerWithoutGain(powerNow);
    const hasChanged = powerNow > 0 && powerNow !== previousPower;
    // The gain of the whole team appears instead if the unit is one of the player's five strongest heroes.
    const showsGain = !!unit && hasChanged && !HeroData.isBestFive2(unit.id);
    if (showsGain) timer.once(delay, this, PlayerLogic.HeroPowerUpDataShow, [previousPower, powerNow]);
  }

  /** `power` shows a gain only if the stored power was lower. */
  private showPowerWithoutGain(powerNow: number): void {
    this.templateHeroStrength = powerNow;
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
    if (!this.showsTroops) return;
    this.applyChanges({ troop: { pages: [STAR_TAB.troop] }, list: true });
    const troop = CampData.inst.getCamp(troopId);
    if (troop) showNewStar(troop);
    this.getLastAttribute();
  }

  /** Shows the button of the war god, whom the heroes unlock with their power. He exists only in some editions. */
  private wushegnCombine(): void {
    const button = this.view.getChild('btn_WS');
    const isUnlocked = !CharData.isKXEdition() && CharData.totalwushengPower >= CharData.m_openPower;
    button.visible = isUnlocked && CharData.isTV();
    button.getChild('text_lv').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + String(CharData.wushengLv);
    this.view.getChild('gp_1').visible = isUnlocked && HeroData.islevelWuSheng();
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
    this.switchList(mode);
    this.selectInNewList(specialId);
  }

  /** Selects a unit of the list that has just been filled. If a page was open, the first page of this unit opens. */
  private selectInNewList(id: number): void {
    const wasPageOpen = this.isPageOpen;
    this.view.playTransition(wasPageOpen ? 'ani_heroArmyChange2' : 'ani_heroArmyChange');
    // Closes the page, because `select` would also show a page of the new unit.
    if (wasPageOpen) this.view.setPage('Herodetail', View.OVERVIEW);
    this.select(this.list.getIndexById(id));
    const hasPages = this.kind === 'owned';
    if (wasPageOpen && hasPages) this.changePage(FIRST_TAB);
    else this.bodies.setAside(false);
  }

  /** Lists heroes or troop types. The large pictures of the hero and his troops change places. */
  private switchList(mode: Mode): void {
    const toTroops = mode === 'troop';
    this.showType = toTroops ? ShownUnits.TROOPS : ShownUnits.HEROES;
    // The player no longer looks for a hero who could lead certain troops.
    if (toTroops) this.bindArmyID = 0;
    this.bodies.threeChnage(mode);
    this.picker.initIconList(mode);
  }

  /**
   * Called when the player looks for a hero who could lead a troop type (`armyId`; 0 for the shown one). Shows a hero
   * without troops, and offers him this troop type when the player taps the button for troops.
   */
  private gotoOhterHero(isButtonHighlighted: boolean, range: HeroRange, armyId: number): void {
    if (!this.showsTroops) return;
    const { onShowHeroData: shownTroop } = this;
    const offeredTroop = armyId || Number(shownTroop?.id);
    const heroId = this.heroWithoutTroops(range);
    if (this.isPageOpen) this.onClose();
    this.changeMode('hero', heroId);
    this.bindArmyID = offeredTroop;
    if (isButtonHighlighted) this.highlightTroopButton();
  }

  /** Id of a strong hero without troops who fights at this range. */
  private heroWithoutTroops(range: HeroRange): number {
    if (range === HeroRange.ANY) return HeroData.getHeroState();
    const isClose = range === HeroRange.CLOSE;
    return getSameJobHero(isClose, findHeroArray(this.heroTransData));
  }

  private chooseTroops(): void {
    openPanel(PanelManageIdx.HERO_GET_ARMY, { heroData: this.onShowHeroData, armyID: this.bindArmyID });
  }

  /** Highlights the button that gives the hero troops. */
  private highlightTroopButton(): void {
    ManageBasis.TweenEffect?.createFrameAni(this.bodies.shownBody.getChild('btn_add'), this.view, 500);
  }

  /** If a troop type has no hero yet, offers to open the page of a strong hero without troops, who could lead it. */
  private showMessageFromUnderUI(): void {
    const heroWithoutTroops = HeroData.HeroGetArmyNum() ? getFiveHero() : 0;
    if (heroWithoutTroops) timer.once(POWER_DELAY_MS, this, this.getMessage, [heroWithoutTroops]);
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
    return this.tabNumData.indexOf(functionId);
  }
}

/** Whether the window opens to find a hero who could lead the troop type `bindArmyID`. */
function seeksHeroForTroops({ selectTopJobPt, selectTopBackPt }: HeroAndCampUIData): boolean {
  return !!Number(selectTopJobPt) || !!Number(selectTopBackPt);
}

/** Ids of the pages that the player has unlocked for a troop type. `btnCampLV` lists them as "title:page". */
function troopTabs(troop: ArmyClassData): number[] {
  const pageIds = CampData.inst.btnCampLV(troop).map((entry) => Number(entry.split(':')[1]));
  return pageIds.filter((id) => troopPages.has(id));
}

import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { FrameAnimation } from '../engine/FrameAnimation';
import { UiComponent } from '../engine/ui/UiComponent';
import type { UiLoader } from '../engine/ui/UiLoader';
import { UiPackage } from '../engine/ui/UiPackage';
import type { UiText } from '../engine/ui/UiText';
import type { Rect as Area } from '../fieldmap/grid';
import { LegionData } from '../legion/LegionData';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { ComSlot } from '../ui/widgets/ComSlot';
import { Countdown } from '../ui/widgets/ItemViewInfoPopupData';
import type { CityCellData } from './CityCellData';
import { CityData } from './CityData';
import { CityState } from './cityRules';
import type { CityRow } from './WMapCityClass';
import { WorldMapData } from './WorldMapData';

const PARTS = 9;
/** Indexes in `CityUPArr`, which holds the parts of the city. */
const ICON = 0;
const NAMES = 2;
const AIM = 3;
const GIFT = 4;
const HERO = 5;
const FLAG = 6;
const YIELD = 7;
const STOCK = 8;
/** Width of the bar for a full stock, in pixels. */
const FULL_BAR = 38;
/** Pages of the controller `c_status`. */
enum Status {
  QUIET,
  /** The next city of the campaign. */
  NEXT,
  WAR,
}

/** Pages of the controller `c_aim`. */
enum Mark {
  NONE,
  CHOSEN,
  /** An arrow points at the next city of the campaign. */
  NEXT,
}

/** Pages of the controller `c_warning`, which shows a warning over the city. */
enum Warning {
  NONE,
  LEGION_CALLED,
  WAR,
  ARMY_COMES,
}

/** Pages of the controller `c_faction`. */
enum Owner {
  NONE,
  OWN_LEGION,
  OTHER_LEGION,
  NPC,
}

const STARS_PER_STAGE = 3;
/** Number of stars that the map shows for a city in which the player has won all stars of all stages. */
const STARS_ON_MAP = 3;
const WAR_SOUND = 102;
const DEVIL_LAYER = 'CityUpAni';
const GRADES: Record<number, { color: string; page: number }> = {
  1: { color: GameDataConfig.RGB_C_WHITE, page: 0 },
  2: { color: GameDataConfig.RGB_C_BLUE, page: 1 },
  3: { color: GameDataConfig.RGB_C_PURPLE, page: 2 },
  4: { color: GameDataConfig.RGB_C_ORANGE, page: 3 },
  5: { color: GameDataConfig.RGB_C_RED, page: 4 },
  11: { color: GameDataConfig.RGB_C_RED, page: 5 },
  21: { color: GameDataConfig.RGB_C_RED, page: 6 },
};

/** What a city is for the player in the campaign. */
enum Role {
  CLEARED,
  NEXT,
  LATER,
  /** A side city is not part of the campaign, and is on the map only when it is open. */
  SIDE,
}

/** Values that the map calculates once for all its cities. */
interface MapState {
  legionOpen: boolean;
  cityWarOpen: boolean;
  heroFightOpen: boolean;
  /** Index in `WorldMapData.PreCityData` of the last city whose campaign stages the player has won. */
  cleared: number;
  /** Whether an animation is running, in which the player cannot choose a city. */
  isAnimated: boolean;
  /** Id of the city that the player has chosen, or -1. */
  selected: number;
  time: number;
  recovered: boolean;
  truce: boolean;
  seasonOpen: boolean;
}

const FLAME_SCALE = 2.4;
/** Centre of the flames in their picture, in pixels. */
const FLAME_CENTRE = { x: 58, y: 104 };

/**
 * A city on the world map. In the campaign, the player clears the cities one after another. In the city wars, legions fight
 * for the cities that he has cleared. The map shows both: `initCity` prepares the node for a city, and `UpDataCity` updates
 * its owner, warnings and stars.
 *
 * The parts of a city (`CityUPArr`) are in separate layers of the map, so that the names are above all pictures.
 */
export class WMap_City extends ComponentBasis {
  static readonly CCity = 'c_city';
  static readonly CStatus = 'c_status';
  static readonly CAim = 'c_aim';
  static readonly CGift = 'c_gift';
  static readonly CWarning = 'c_warning';
  static readonly CFaction = 'c_faction';
  /**
   * Ids of burning cities: `Attack_City_ID` in the tutorial, `Attack_City_ID2` in the tutorial including cities under
   * clouds, `Attack_City_ID3` in the event in which demons take back the first cities.
   */
  static readonly Attack_City_ID = new Set<number>();
  static readonly Attack_City_ID2 = new Set<number>();
  static Attack_City_ID3: Set<number> | null = null;

  CityID = -1;
  CityTM: CityRow | undefined;
  readonly CityUPArr: UiComponent[] = [];
  /** Current page of each controller, by name. */
  readonly ControllerType: Record<string, number> = {};
  /** True while the city burns in the event in which demons take back the first cities. */
  IsCompulsoryDevil = false;
  /** Called when the player taps the city. */
  WMapSelectCityHan: ((cityId: number) => void) | null = null;
  private readonly comBase: UiComponent;
  private flames: FrameAnimation | null = null;

  constructor() {
    super();
    this.opaque = false;
    this.comBase = this.addChild(UiPackage.createComponent('WolrdMap/C_City') ?? new UiComponent());
    this.comBase.name = 'comBase';
    for (let i = 0; i < PARTS; i++) {
      const part = (UiPackage.create('WolrdMap', `C_CityUP${i}`) as UiComponent | null) ?? new UiComponent();
      part.name = `cityUP${i}`;
      this.CityUPArr.push(part);
    }
    this.Lcity?.onClick(this, this.SelectCity);
    this.CityUPArr[AIM].findChild('mark')?.onClick(this, this.SelectCity);
    this.CityUPArr[GIFT].findChild('btn_gift')?.onClick(this, this.openGift);
    this.CityUPArr[YIELD].findChild('lod')?.onClick(this, this.ShowItemTips);
    this.CityUPArr[STOCK].findChild('title')?.onClick(this, this.ShowSpecialtyIntroduction);
  }

  /** Picture of the city; the tutorial points at it. */
  get Lcity(): UiLoader {
    return this.CityUPArr[ICON].findChild('Com_City') as UiLoader;
  }

  /** Prepares the node for a city. Nodes are reused, so all that another city has shown is reset. */
  initCity(cityId: number): void {
    this.name = `city_${cityId}`;
    if (cityId === this.CityID) return;
    this.CityID = cityId;
    this.CityTM = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    // Shows the item over the city.
    this.VarietyItem();

    const names = this.CityUPArr[NAMES];
    const name = names.findChild('text_name') as UiText;
    const grade = GRADES[Number(this.CityTM?.cityType)];
    if (grade) this.setController(WMap_City.CCity, grade.page);
    name.color = grade?.color ?? GameDataConfig.RGB_C_WHITE;
    (names.findChild('text_num') as UiText).text = String(cityId);
    name.text = this.CityTM?.name ?? '';

    for (const controller of [
      WMap_City.CStatus,
      WMap_City.CAim,
      WMap_City.CGift,
      WMap_City.CWarning,
      WMap_City.CFaction,
    ])
      this.setController(controller, 0);
    this.showHero();
  }

  /** Shows the portrait of the city's hero, whom the player can fight and visit. */
  private showHero(): void {
    const portrait = this.CityUPArr[HERO].findChild('Com_Hero') as UiComponent | null;
    const heroId = this.CityTM?.heroId;
    if (!portrait) return;
    portrait.visible = !!heroId;
    if (!heroId) return;
    ComSlot.setComSlot(portrait, `${ComSlot.HERO}:${heroId}:1`, false).setOnClick(false);
    portrait.data = heroId;
    portrait.offAll(this);
    portrait.onClick(this, this.meetHero);
  }

  /**
   * Opens the invitation of the city's hero if the player can fight and visit him. Otherwise opens a window that only
   * introduces the hero.
   */
  private meetHero(): void {
    if (WorldMapData.inst.MapMove) return;
    if (WorldMapData.getCityIsClearance(this.CityID) && FunctionManage.inst.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING))
      openPanel(PanelManageIdx.MAP_HEROFIGHTINGGUIDELINES, { city: this.CityID });
    else openPanel(PanelManageIdx.MAP_CITY_HERO_SHOW, { heroID: this.CityTM?.heroId });
  }

  /** Shows a page in all parts of the city. Pages that are already shown are skipped, since most calls change nothing. */
  setController(name: string, page: number): void {
    if (this.ControllerType[name] === page) return;
    this.ControllerType[name] = page;
    this.comBase.setPage(name, page);
    for (const part of this.CityUPArr) part.setPage(name, page);
  }

  override setXY(x: number, y: number): void {
    if (x === this.x && y === this.y) return;
    super.setXY(x, y);
    // The base constructor calls `setXY` before the parts exist.
    for (const part of this.CityUPArr ?? []) part.setXY(x, y);
  }

  SelectCity(): void {
    if (this.ControllerType[WMap_City.CStatus] === Status.WAR) QF_SoundManager.playOtherSound(WAR_SOUND);
    this.WMapSelectCityHan?.(this.CityID);
  }

  /**
   * Opens the window with the city's reward boxes for stars. This window does not open for a city with all stars, so
   * the overview of rewards opens instead.
   */
  private openGift(): void {
    if (WorldMapData.inst.MapMove) return;
    if (WorldMapData.WCityDataS.get(this.CityID)?.isMaxStar()) openPanel(PanelManageIdx.MAP_CITY_STEP_REWARDS);
    else this.SelectCity();
  }

  /** Id of the favour by which the city pays its officers more; 0 for none. */
  getCityOfficerGrace(): number {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.MAP_OFFICER)) return 0;
    return CityData.inst.CitySimpleInfos?.[this.CityID - 1]?.grace ?? 0;
  }

  /** First item of the additional pay that a favour brings: "type:item:count". */
  private additionalPay(favour: number): string {
    return (TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, favour)?.money ?? '').split(',')[0];
  }

  /**
   * Shows an item over the city: the additional pay of its officers, or else in a season (contest of four servers) the
   * city's most important good.
   */
  VarietyItem(): void {
    const icon = this.CityUPArr[YIELD]?.findChild('lod') as UiLoader | null;
    if (!icon) return;
    const [, item] = this.itemToShow().split(':');
    icon.url = item ? ResConfig.getUItemIconUrl(item) : '';
    // Hides an empty icon, because it would still take taps.
    icon.visible = !!item;
  }

  /** Called for a tap on the item over the city. */
  ShowItemTips(): void {
    if (WorldMapData.inst.MapMove) return;
    const favour = this.getCityOfficerGrace();
    if (favour) openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: this.additionalPay(favour) });
    else openPanel(PanelManageIdx.LEGION_MAP_HARVEST, { param: String(this.CityID) });
  }

  /** "type:item:count", or empty for no item. */
  private itemToShow(): string {
    const favour = this.getCityOfficerGrace();
    if (favour) return this.additionalPay(favour);
    const isSeason = ManageBasis.CrossServerLogic?.isCrossService();
    const [mostImportantGood] = (this.CityTM?.maxRes ?? '').split(',');
    return isSeason ? mostImportantGood : '';
  }

  /** Explains the specialty of the city: an item that its owners get until the next specialties are drawn. */
  ShowSpecialtyIntroduction(): void {
    if (WorldMapData.inst.MapMove) return;
    const city = CityData.inst.getCityInfo(this.CityID);
    const hasSpecialty = !!city?.m_nSpecialtyItemID;
    if (hasSpecialty)
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, {
        str: `${GameDataConfig.COST_TYPE_ITEM}:${city.m_nSpecialtyItemID}:0`,
        type: Countdown.PRODUCT,
        showTime: city.m_nSpecialtyItemTime,
      });
  }

  /** Sets the city on fire, in the event in which demons take back the first cities. */
  ShowDevilAni(): void {
    const { parent } = this;
    if (!parent) return;
    const layer = this.layer(parent, DEVIL_LAYER);
    this.flames ??= new FrameAnimation();
    if (this.flames.parent !== layer.node) layer.node.addChild(this.flames);
    this.flames.scale.set(FLAME_SCALE);
    this.flames.position.set(this.x - FLAME_CENTRE.x * FLAME_SCALE, this.y - FLAME_CENTRE.y * FLAME_SCALE);
    const fire = ResConfig.getEffectUrl('fire');
    if (!this.flames.playing)
      this.flames.loadAtlas(
        fire,
        Callback.of(this, () => this.flames?.play(fire)),
      );
    this.IsCompulsoryDevil = true;
  }

  HideDevilAni(): void {
    this.flames?.destroy();
    this.flames = null;
    this.IsCompulsoryDevil = false;
  }

  /** Cities burn in the tutorial, and in the event in which demons take back the first cities. */
  private get isBurning(): boolean {
    const { Attack_City_ID, Attack_City_ID2, Attack_City_ID3 } = WMap_City;
    return [Attack_City_ID, Attack_City_ID2, Attack_City_ID3].some((cities) => cities?.has(this.CityID));
  }

  /** Updates the picture, flag, warning and stars of the city; called about three times a second. */
  UpDataCity(state: MapState): void {
    // In the campaign, the player has cleared the city, or comes to it next or later. Side cities are not part of it.
    const role = this.roleOf(state);
    const isNext = role === Role.NEXT;

    // The wars of legions are shown only for cities that the player has reached, and only if he has unlocked these wars.
    const canHaveWar = role === Role.CLEARED || role === Role.SIDE;
    const cityInWars = canHaveWar ? this.cityForWars(state) : null;
    this.setController(WMap_City.CStatus, this.statusOf(cityInWars, isNext));
    this.showLegions(cityInWars, state);
    // Shows the item over the city.
    this.VarietyItem();
    this.showStock(state.seasonOpen ? cityInWars : null, state.time);

    // Marks the next city, and the one that the player has chosen.
    this.setController(WMap_City.CAim, this.markOf(state, isNext));
    this.Lcity.url = ResConfig.getCityIconByID(this.CityID, this.pictureOf(role));
    this.showProgress();
  }

  /** The cities of the campaign are cleared in their order. `cleared` is the place of the last cleared one. */
  private roleOf({ cleared }: MapState): Role {
    if (!CityData.isNormalCity(this.CityID)) return Role.SIDE;
    const place = WorldMapData.getCityIDToPreId(this.CityID);
    if (place <= cleared) return Role.CLEARED;
    return place === cleared + 1 ? Role.NEXT : Role.LATER;
  }

  /** What the map shows about the wars for this city. Null until the player has unlocked legions and their wars. */
  private cityForWars({ legionOpen, cityWarOpen }: MapState): CityCellData | null {
    return legionOpen && cityWarOpen ? CityData.inst.getCityInfo(this.CityID) : null;
  }

  private statusOf(city: CityCellData | null, isNext: boolean): Status {
    const isWar = !!city && city.m_nState >= CityState.FOUGHT_FOR;
    if (isWar || this.isBurning) return Status.WAR;
    return isNext ? Status.NEXT : Status.QUIET;
  }

  private markOf({ isAnimated, selected }: MapState, isNext: boolean): Mark {
    if (isNext && !isAnimated) return Mark.NEXT;
    return selected === this.CityID ? Mark.CHOSEN : Mark.NONE;
  }

  /** Variant of the picture that shows the city. */
  private pictureOf(role: Role) {
    if (this.isBurning) return 'burning';
    if (role === Role.SIDE) return 'neutral';
    return role === Role.CLEARED ? 'own' : 'enemy';
  }

  /** Shows how many stars the player has won in the city, and whether he can claim a reward for them. */
  private showProgress(): void {
    const progress = WorldMapData.WCityDataS.get(this.CityID);
    const hasReward = !!progress && progress.StarIsAllRewards() >= 0;
    this.setController(WMap_City.CGift, Number(hasReward));
    const starsToWin = STARS_PER_STAGE * (progress?.FBTmArr.length ?? 0);
    if (!progress || !starsToWin) {
      this.setController('c_star', 0);
      return;
    }
    const shownStars = Math.floor((STARS_ON_MAP * progress.commStarAll) / starsToWin);
    // A cleared city shows at least one star.
    const leastStars = progress.passValid ? 1 : 0;
    this.setController('c_star', Math.max(leastStars, shownStars));
  }

  /** Hides the city's name if a button covers a part of it. */
  hideNameBelow(buttons: readonly Area[]): void {
    const name = this.CityUPArr[NAMES].findChild('text_name')!;
    const from = name.localToStage(0, 0);
    const to = name.localToStage(name.width, name.height);
    const isCovered = buttons.some(
      ({ x, y, width, height }) => from.x < x + width && to.x > x && from.y < y + height && to.y > y,
    );
    this.setController('c_covered', Number(isCovered));
  }

  /**
   * Shows the owner of the city and what threatens it. `city` is null while the player cannot take part in city wars.
   */
  private showLegions(city: CityCellData | null, state: MapState): void {
    this.showWarning(city, state);
    this.setController(WMap_City.CFaction, city ? ownerOf(city) : Owner.NONE);
    const flag = (this.CityUPArr[FLAG].findChild('com_flag') as UiComponent).findChild('lod_flag') as UiLoader;
    flag.url = city?.isPlayerCity() ? flagUrlOf(city.m_nLegionID) : '';
    const truceMark = this.CityUPArr[NAMES].findChild('txt_mianzhan')!;
    // Truces do not protect side cities.
    truceMark.visible = !!city && state.truce && CityData.isNormalCity(this.CityID);
  }

  private showWarning(city: CityCellData | null, { selected, time }: MapState): void {
    const isShown = city && this.canShowWarning(selected);
    const [warning, text] = isShown ? warningOf(city, time) : [Warning.NONE, ''];
    this.setController(WMap_City.CWarning, warning);
    (this.CityUPArr[NAMES].findChild('txt_warningName') as UiText).text = text;
  }

  private canShowWarning(selectedCity: number): boolean {
    // The open menu of actions covers the place of the warning.
    const isCovered =
      selectedCity === this.CityID && ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.MAP_CITYOPERATIONG);
    // A burning city needs no warning, because its flames already show the war.
    return !isCovered && !this.isBurning;
  }

  /** Shows how many percent of the city's goods are left. Only in a season (contest of four servers), `city` is given. */
  private showStock(city: CityCellData | null, time: number): void {
    const hasStock = !!city?.resourceMaxNum();
    const percentLeft = city && hasStock ? city.resourcePercentageValue() : 0;
    const bar = this.CityUPArr[YIELD].findChild('bar')!;
    bar.visible = percentLeft > 0;
    bar.width = (FULL_BAR * percentLeft) / 100;
    const percentText = this.CityUPArr[STOCK].findChild('title') as UiText;
    percentText.text = `${percentLeft}%`;
    percentText.visible = hasStock;

    // When the player can collect the goods of a city of his legion again.
    const nextHarvest = city?.isMyLegion()
      ? LegionData.inst.m_mapLegionHarvest[this.CityID]?.getCrossNextHarvestTime()
      : 0;
    const secondsToHarvest = (nextHarvest ?? 0) - time;
    (this.CityUPArr[STOCK].findChild('text_time') as UiText).text =
      secondsToHarvest > 0 ? ComFunConfig.frameTime(secondsToHarvest) : '';
  }

  /** Shows the parts of the city in their layers: the names of all cities lie above the pictures of all cities. */
  override onDisplay(): boolean {
    const { parent } = this;
    if (!parent) return false;
    this.CityUPArr.forEach((part, i) => {
      this.layer(parent, `CityUpIdx${i}`).addChild(part);
      part.setXY(this.x, this.y);
      part.visible = true;
    });
    return true;
  }

  override onHide(): void {
    for (const part of this.CityUPArr) part.visible = false;
  }

  override onDestroy(): void {
    for (const part of this.CityUPArr) {
      part.visible = false;
      part.removeFromParent();
    }
  }

  /** Moves a layer of the map to the top, and creates it for the first city. */
  private layer(parent: UiComponent, name: string): UiComponent {
    let layer = parent.findChild(name) as UiComponent | null;
    if (!layer) {
      layer = new UiComponent();
      layer.name = name;
      layer.opaque = false;
    }
    return parent.addChild(layer);
  }
}

/** Picture of a legion's flag; empty until the legion is known. The picture is the first part of `strFlagInfo`. */
function flagUrlOf(legionId: number): string {
  const flag = LegionData.getLegionSimpleInfo(legionId)?.strFlagInfo.split(':')[0];
  return flag ? ResConfig.getLegionFlag(flag) : '';
}

/** Warning over a city, with its text. The most important one comes first. */
function warningOf(city: CityCellData, time: number): [warning: Warning, text: string] {
  if (city.isFire()) return [Warning.LEGION_CALLED, TemplateReader.getLanguageById(Text.RALLY)];
  if (city.isDemonArmy(time)) return [Warning.ARMY_COMES, city.m_strAtkName];
  if (city.m_nState < CityState.DECLARED) return [Warning.NONE, ''];
  const isDeclared = city.m_nState === CityState.DECLARED;
  return [Warning.WAR, TemplateReader.getLanguageById(isDeclared ? Text.DECLARE_WAR : Text.FIGHT_FOR_CITY)];
}

function ownerOf(city: CityCellData): Owner {
  if (city.isEmptyCity()) return Owner.NONE;
  if (city.isMyLegion()) return Owner.OWN_LEGION;
  return city.isNpcCity() ? Owner.NPC : Owner.OTHER_LEGION;
}

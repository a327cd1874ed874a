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
/** State of the UI controller `c_status` for a city at war. */
const AT_WAR = 2;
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

/** Values that the map calculates once for all its cities. */
interface MapState {
  legionOpen: boolean;
  cityWarOpen: boolean;
  heroFightOpen: boolean;
  /** Index in `WorldMapData.PreCityData` of the last city whose campaign stages the player has won. */
  cleared: number;
  showing: boolean;
  selected: number;
  time: number;
  recovered: boolean;
  truce: boolean;
  seasonOpen: boolean;
}

const FLAME_SCALE = 2.4;
/** States of the UI controller `c_warning`, which shows a warning over the city. */
const LEGION_CALLED = 1;
const WAR = 2;
const ARMY_COMES = 3;

function warningOf(city: CityCellData, time: number): [page: number, text: string] {
  if (city.isFire()) return [LEGION_CALLED, TemplateReader.getLanguageById(Text.RALLY)];
  if (city.isDemonArmy(time)) return [ARMY_COMES, city.m_strAtkName];
  if (city.m_nState < CityState.DECLARED) return [0, ''];
  return [
    WAR,
    TemplateReader.getLanguageById(city.m_nState === CityState.DECLARED ? Text.DECLARE_WAR : Text.FIGHT_FOR_CITY),
  ];
}

/** State of the UI controller `c_faction` by owner: 0 none, 1 the player's legion, 2 another legion, 3 NPCs. */
function ownerPage(city: CityCellData): number {
  if (city.isEmptyCity()) return 0;
  return city.isMyLegion() ? 1 : city.isNpcCity() ? 3 : 2;
}

/** A city on the world map. Its parts are in separate layers of the map, so that the names are above all pictures. */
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
  readonly ControllerType: Record<string, number> = {};
  IsCompulsoryDevil = false;
  WMapSelectCityHan: ((cityId: number) => void) | null = null;
  private readonly comBase: UiComponent;
  private devil: FrameAnimation | null = null;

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

  initCity(cityId: number): void {
    this.name = `city_${cityId}`;
    if (cityId === this.CityID) return;
    this.CityID = cityId;
    this.CityTM = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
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
    const hero = this.CityUPArr[HERO].findChild('Com_Hero') as UiComponent | null;
    const heroId = this.CityTM?.heroId;
    if (!hero) return;
    hero.visible = !!heroId;
    if (!heroId) return;
    ComSlot.setComSlot(hero, `${ComSlot.HERO}:${heroId}:1`, false).setOnClick(false);
    hero.data = heroId;
    hero.offAll(this);
    hero.onClick(this, this.meetHero);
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
    if (this.ControllerType[WMap_City.CStatus] === AT_WAR) QF_SoundManager.playOtherSound(WAR_SOUND);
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

  private graceMoney(grace: number): string {
    return (TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, grace)?.money ?? '').split(',')[0];
  }

  VarietyItem(): void {
    const icon = this.CityUPArr[YIELD]?.findChild('lod') as UiLoader | null;
    if (!icon) return;
    const grace = this.getCityOfficerGrace();
    const yields = ManageBasis.CrossServerLogic?.isCrossService() ? (this.CityTM?.maxRes ?? '') : '';
    const item = (grace ? this.graceMoney(grace) : yields.split(',')[0]).split(':')[1];
    icon.url = item ? ResConfig.getUItemIconUrl(item) : '';
    // Hides an empty icon, because it would still take taps.
    icon.visible = !!item;
  }

  ShowItemTips(): void {
    if (WorldMapData.inst.MapMove) return;
    const grace = this.getCityOfficerGrace();
    if (grace) openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: this.graceMoney(grace) });
    else openPanel(PanelManageIdx.LEGION_MAP_HARVEST, { param: String(this.CityID) });
  }

  ShowSpecialtyIntroduction(): void {
    if (WorldMapData.inst.MapMove) return;
    const city = CityData.inst.getCityInfo(this.CityID);
    // Some cities have no specialty.
    if (city?.m_nSpecialtyItemID)
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, {
        str: `3:${city.m_nSpecialtyItemID}:0`,
        type: 1,
        showTime: city.m_nSpecialtyItemTime,
      });
  }

  ShowDevilAni(): void {
    const { parent } = this;
    if (!parent) return;
    const layer = this.layer(parent, DEVIL_LAYER);
    this.devil ??= new FrameAnimation();
    if (this.devil.parent !== layer.node) layer.node.addChild(this.devil);
    this.devil.scale.set(FLAME_SCALE);
    this.devil.position.set(this.x - 58 * FLAME_SCALE, this.y - 104 * FLAME_SCALE);
    if (!this.devil.playing)
      this.devil.loadAtlas(
        ResConfig.getEffectUrl('fire'),
        Callback.of(this, () => this.devil?.play(0, true)),
      );
    this.IsCompulsoryDevil = true;
  }

  HideDevilAni(): void {
    this.devil?.destroy();
    this.devil = null;
    this.IsCompulsoryDevil = false;
  }

  /** Updates the picture, flag, warning and stars of the city; called about three times a second. */
  UpDataCity(state: MapState): void {
    const { CityID } = this;
    const place = WorldMapData.getCityIDToPreId(CityID);
    const campaign = Number(this.CityTM?.cityType) <= 5;
    const current = campaign && place === state.cleared + 1;
    const burning =
      WMap_City.Attack_City_ID.has(CityID) ||
      WMap_City.Attack_City_ID2.has(CityID) ||
      !!WMap_City.Attack_City_ID3?.has(CityID);
    const isAccessible = place <= state.cleared || !campaign;
    const city = isAccessible && state.legionOpen && state.cityWarOpen ? CityData.inst.getCityInfo(CityID) : null;
    const isWar = burning || (!!city && city.m_nState >= CityState.FOUGHT_FOR);
    this.setController(WMap_City.CStatus, isWar ? AT_WAR : current ? 1 : 0);
    this.showLegions(city, state, burning);
    this.VarietyItem();
    this.showStock(state.seasonOpen ? city : null, state.time);
    this.setController(WMap_City.CAim, current && !state.showing ? 2 : state.selected === CityID ? 1 : 0);
    this.Lcity.url = ResConfig.getCityIconByID(
      CityID,
      burning ? 'burning' : !campaign ? 'neutral' : isAccessible ? 'own' : 'enemy',
    );
    const progress = WorldMapData.WCityDataS.get(CityID);
    this.setController(WMap_City.CGift, progress && progress.StarIsAllRewards() >= 0 ? 1 : 0);
    const most = 3 * (progress?.FBTmArr.length ?? 0);
    this.setController(
      'c_star',
      progress && most ? Math.max(progress.passValid ? 1 : 0, Math.floor((3 * progress.commStarAll) / most)) : 0,
    );
  }

  /** Hides the city's name if a button covers a part of it. */
  hideNameBelow(buttons: readonly Area[]): void {
    this.setController('c_covered', buttons.some((area) => this.nameMeets(area)) ? 1 : 0);
  }

  private nameMeets({ x, y, width, height }: Area): boolean {
    const name = this.CityUPArr[NAMES].findChild('text_name')!;
    const from = name.localToStage(0, 0);
    const to = name.localToStage(name.width, name.height);
    return from.x < x + width && to.x > x && from.y < y + height && to.y > y;
  }

  /**
   * Shows the owner of the city and what threatens it. `city` is null while the player cannot take part in city wars.
   */
  private showLegions(city: CityCellData | null, state: MapState, burning: boolean): void {
    // The open menu of actions covers the place of the warning.
    const isCovered =
      state.selected === this.CityID && ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.MAP_CITYOPERATIONG);
    // A burning city needs no warning, because its flames already show the war.
    const [warning, text] = city && !burning && !isCovered ? warningOf(city, state.time) : [0, ''];
    this.setController(WMap_City.CWarning, warning);
    this.setController(WMap_City.CFaction, city ? ownerPage(city) : 0);
    const names = this.CityUPArr[NAMES];
    (names.findChild('txt_warningName') as UiText).text = text;
    names.findChild('txt_mianzhan')!.visible = state.truce && !!city && CityData.isNormalCity(this.CityID);
    const flag = city?.isPlayerCity() && LegionData.getLegionSimpleInfo(city.m_nLegionID)?.strFlagInfo.split(':')[0];
    const picture = (this.CityUPArr[FLAG].findChild('com_flag') as UiComponent).findChild('lod_flag') as UiLoader;
    picture.url = flag ? ResConfig.getLegionFlag(flag) : '';
  }

  /**
   * In a season (contest of four servers): shows what is left of the city's goods, and when the player can collect them
   * again.
   */
  private showStock(city: CityCellData | null, time: number): void {
    const share = city?.resourceMaxNum() ? city.resourcePercentageValue() : -1;
    const bar = this.CityUPArr[YIELD].findChild('bar')!;
    bar.visible = share > 0;
    bar.width = (FULL_BAR * Math.max(share, 0)) / 100;
    const wait = city?.isMyLegion()
      ? (LegionData.inst.m_mapLegionHarvest[this.CityID]?.getCrossNextHarvestTime() ?? 0) - time
      : 0;
    const stock = this.CityUPArr[STOCK];
    const title = stock.findChild('title') as UiText;
    title.text = `${share}%`;
    title.visible = share >= 0;
    (stock.findChild('text_time') as UiText).text = wait > 0 ? ComFunConfig.frameTime(wait) : '';
  }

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

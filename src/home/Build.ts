import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityShowType } from '../activity/ActivityShowType';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { guideDone, thenGuideDone } from '../core/guide';
import { itemName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { PointerInfo } from '../engine/Input';
import { timer } from '../engine/Timers';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiLoader } from '../engine/ui/UiLoader';
import type { UiMovieClip } from '../engine/ui/UiMovieClip';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import type { BuildCell } from './BuildCell';
import { BuildData } from './BuildData';
import { BuildState } from './BuildState';
import { isSeasonPlace } from './rules';
import { BuildingId } from './BuildingId';

const NO_ACTIVITY_TEXT = 703076;
const OPENS_WITH_HALL_TEXT = 701022;
const WORKPLACES = 3;
/** Scale of a building relative to its picture. With a larger scale, buildings would cover the streets. */
const SIZE = 1.1;
/** Building levels from which a building is drawn larger. */
const LARGER_FROM = [4, 8];
const BUILDING_SITE = 0;
const DUST_FRAMES = 10;

/** A building on the city map. A tap opens its panel or its ring of buttons. */
export class Build extends ComponentBasis {
  private look = '';
  /** False while the map is dragged, so that the end of a drag does not open a building. */
  private m_bTouchEnabled = true;
  private m_isFlicker = false;

  constructor(
    readonly m_buildLandID: number,
    private readonly m_comBuildState: BuildState,
  ) {
    super();
    this.name = `NAME_BUILD_${m_buildLandID}`;
    this.setScale(SIZE, SIZE);
  }

  private get land(): BuildCell | undefined {
    return BuildData.instance.getBuildInfoByLandID(this.m_buildLandID);
  }

  override onDisplay(): boolean {
    GameEventManager.on(E.BUILD_TOUCH_ENABLED, this, this.enableTouch);
    this.update();
    return true;
  }

  override onHide(): void {
    this.stopListening();
    this.highlight(false);
  }

  private enableTouch(isEnabled: boolean): void {
    this.m_bTouchEnabled = isEnabled;
  }

  // Appearance of the building

  update(): void {
    const { land } = this;
    if (!land) return;
    this.eventBuildSkin(land);
    const { view } = this;
    view.setPage('c_lock', land.isLockBuild);
    view.setPage('c_state', land.upgradeEndTime > 0);
    if (land.id === BuildingId.GREAT_HALL)
      (view.findChild('lod_uplevel') as UiLoader).url = land.upgradeEndTime
        ? ResConfig.getHomeBuildUplelvelUrl(BuildData.instance.m_nSkinID)
        : '';
    this.showWorkers(land.upgradeEndTime > 0);
    timer.callLater(this, this.updateLevelupTip);
  }

  private eventBuildSkin(land: BuildCell): void {
    land.updateBuildSkin();
    const skin = BuildData.instance.m_nSkinID;
    // A newer server may send buildings that this client has no picture for: draw an empty plot.
    const building = UiPackage.get(`BuildSkin${skin}`)?.getItem(`Build_${land.id}`) ? land.id : BuildingId.FREE_PLOT;
    const look = `BuildSkin${skin}/Build_${building}`;
    if (look !== this.look) {
      this.look = look;
      this.view?.dispose();
      const view = UiPackage.create(`BuildSkin${skin}`, `Build_${building}`) as UiComponent;
      this.m_comBase = view;
      view.setPage('c_scope', isSeasonPlace(land.place));
      view.touchable = Number(land.temBuild?.type) !== D.BUILD_TYPE_SHELTER;
      view.onClick(this, (event: PointerInfo) => this.onClickBuild(this.m_buildLandID, event));
      this.addChild(view);
    }
    (this.view.findChild('lod_icon') as UiLoader).url = ResConfig.getHomeBuildBlackUrl(
      skin,
      ...this.lookOf(land, building),
    );
    this.setXY(land.x, land.y);
  }

  /**
   * Returns the building to draw and the number of its picture. The picture depends on the building's level, or on the
   * level of the great hall if the building has no levels.
   */
  private lookOf(land: BuildCell, building: number): [building: number, look: number] {
    const hasLevels = !!TemplateReader.getBuildLevelById(building, 1);
    if (hasLevels && !land.level && land.upgradeEndTime > 0) return [BUILDING_SITE, 0];
    const level = hasLevels ? land.level : BuildData.instance.hallLevel;
    return [building, 1 + LARGER_FROM.filter((from) => level >= from).length];
  }

  private showWorkers(busy: boolean): void {
    for (let k = 1; k <= WORKPLACES; k++) {
      const place = this.view.findChild(`g_uplevel${k}`) as UiObject | null;
      const worker = this.view.findChild(`g_uplevel_ani${k}`) as UiMovieClip | null;
      if (!busy) worker?.dispose();
      if (!busy || worker || !place) continue;
      const clip = UiPackage.create('UIAni', 'ani_building') as UiMovieClip | null;
      if (!clip) return;
      clip.name = `g_uplevel_ani${k}`;
      clip.setPivot(0.5, 0.5, true);
      clip.setXY(place.x, place.y);
      clip.frame = Math.floor(Math.random() * DUST_FRAMES);
      clip.touchable = false;
      this.view.addChild(clip);
    }
  }

  /** Area that the building covers, in map coordinates. */
  getRect(): { x: number; y: number; width: number; height: number } {
    const { pivotX, pivotY } = this.view;
    const width = this.view.width * SIZE;
    const height = this.view.height * SIZE;
    return { x: this.x - width * pivotX, y: this.y - height * pivotY, width, height };
  }

  onPlayTX(): void {
    this.view.findTransition('t0')?.play();
  }

  isLevelupTip(): boolean {
    const { land } = this;
    return (
      !!land &&
      !land.isPlot &&
      !['', '0'].includes(TemplateReader.getBuildLevelById(land.id, land.level)?.param ?? '') &&
      BuildData.isLevelup(land.landID)
    );
  }

  updateLevelupTip(): void {
    const page = this.m_comBuildState.getState();
    this.m_comBuildState.view.getChild('com_up').visible =
      (page === BuildState.STATE_NULL || page === BuildState.STATE_HARVEST) && this.isLevelupTip();
  }

  highlight(on: boolean): void {
    if (on === this.m_isFlicker) return;
    this.m_isFlicker = on;
    const picture = this.view?.findChild('lod_icon') as UiObject | null;
    if (on && picture) this.setComFlicker(picture);
    else this.closeComFlicker();
  }

  // Taps on the building

  onClickBuild(landID: number, event: PointerInfo | null = null): void {
    const forced = (this.data as { isForce?: boolean } | undefined)?.isForce;
    const { land } = this;
    if (landID !== this.m_buildLandID || !land || (!forced && !this.m_bTouchEnabled)) return;
    event?.stop();
    if (!BuildData.isUnLock(landID, true)) return;
    QF_SoundManager.playBuildSound(land.id);
    if (this.m_comBuildState.getState() === BuildState.STATE_UPLEVEL && land.isUplevelFree())
      this.m_comBuildState.onClickBuildFree();
    else this.open(land);
  }

  private open(land: BuildCell): void {
    switch (land.id) {
      case BuildingId.WAR_CAMP:
        openPanel(P.INSTANCE_LIST, this.takeGuideValue('defaultID'), thenGuideDone());
        break;
      case BuildingId.TAVERN:
        openPanel(P.PUB_DLG, this.takeGuideValue('tab'));
        break;
      case BuildingId.ARENA:
        openPanel(P.SPORTS_INFO, {}, thenGuideDone());
        break;
      case BuildingId.SMITHY:
        openPanel(P.SMITHY_DLG, {}, thenGuideDone());
        break;
      case BuildingId.MARKET:
        openPanel(P.SHOP_DLG);
        break;
      case BuildingId.FESTIVAL_GROUND:
        if (ActivityLogic.inst.getActionList(ActivityShowType.ACTIVITY).length) openPanel(P.ACTIVITY);
        else prompt(NO_ACTIVITY_TEXT);
        break;
      case BuildingId.TEMPLE:
        openPanel(P.TEMPLE_TEMPLE, {}, thenGuideDone());
        break;
      case BuildingId.FREE_PLOT:
        openPanel(P.BUILD_CREATE_LIST_WND, { data: land }, thenGuideDone());
        break;
      case BuildingId.CLOSED_PLOT:
        prompt(OPENS_WITH_HALL_TEXT, land.nUnlockLevel);
        break;
      default:
        if (!land.temBuild || Number(land.temBuild.type) === D.BUILD_TYPE_SHELTER) return;
        if (!land.isHarvest()) {
          this.promptFullStore();
          GameEventManager.event(E.BUILD_OPEN, land.landID);
          return;
        }
        guideDone();
        this.m_comBuildState.onClickHarvest();
    }
  }

  /** Shows a prompt if there is a harvest, but no room for it in the warehouse. */
  promptFullStore(): void {
    const { land } = this;
    if (land?.isRipe && !land.isHarvest()) prompt(Text.STORES_FULL, itemName(land.outType));
  }

  /** Returns and clears a value that a tutorial has set on this building for the panel that the building opens. */
  private takeGuideValue(name: string): Record<string, unknown> {
    const values = this as Record<string, unknown>;
    const value = values[name];
    values[name] = undefined;
    return value === undefined ? {} : { [name]: value };
  }
}

import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { stage } from '../engine/Stage';
import type { UiMovieClip } from '../engine/ui/UiMovieClip';
import { UiPackage } from '../engine/ui/UiPackage';
import { Page } from '../ui/framework/Page';
import { ItemEffectTweenData } from '../ui/framework/ItemEffectTweenData';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { BuildCell } from './BuildCell';
import { BuildData } from './BuildData';
import { ManorLogic } from './ManorLogic';

const HARVEST_SOUND = 140;

/** What a plot's building is doing: work, a harvest that waits, a lock. */
export class BuildState extends Page<'Home/Build'> {
  static readonly STATE_NULL = 'null';
  static readonly STATE_UPLEVEL = 'uplevel';
  static readonly STATE_HARVEST = 'harvest';
  static readonly STATE_LOCK = 'lock';
  private static readonly PAGES = [
    BuildState.STATE_NULL,
    BuildState.STATE_UPLEVEL,
    BuildState.STATE_HARVEST,
    BuildState.STATE_LOCK,
  ];

  m_strStatePage = BuildState.STATE_NULL;
  private ringOpen = false;
  private readonly m_barHarvestBar;
  private readonly comUplevelBar;
  private readonly m_barUplevel;
  private readonly m_btnUpLevelFree;
  private readonly m_btnLock;

  constructor(readonly m_buildLandID: number) {
    super('Home/Build');
    this.name = `NAME_BUILD_STATE_${m_buildLandID}`;
    const { view } = this;
    this.comUplevelBar = view.getChild('comUplevelBar');
    this.m_barUplevel = this.comUplevelBar.getChild('bar_uplevel');
    this.m_barHarvestBar = view.getChild('bar_harvest');
    this.m_btnUpLevelFree = view.getChild('btn_upLevelFree');
    this.m_btnLock = view.getChild('btn_lock');
    this.m_barHarvestBar.onClick(this, this.onClickHarvest);
    this.m_btnUpLevelFree.onClick(this, this.onClickBuildFree);
    this.m_btnLock.onClick(this, () => GameEventManager.event(E.BUILD_CLICK, m_buildLandID));
  }

  private get land(): BuildCell | undefined {
    return BuildData.instance.getBuildInfoByLandID(this.m_buildLandID);
  }

  override onDisplay(): boolean {
    this.update();
    return true;
  }

  override onHide(): void {
    this.setHarvestFlicker(false);
  }

  getState(): string {
    return this.m_strStatePage;
  }

  update(): void {
    const { land } = this;
    if (!land) return;
    this.setXY(land.x + land.stateX, land.y + land.stateY);
    this.m_strStatePage = land.isLockBuild
      ? BuildState.STATE_LOCK
      : land.upgradeEndTime > 0
        ? BuildState.STATE_UPLEVEL
        : land.isHarvest()
          ? BuildState.STATE_HARVEST
          : BuildState.STATE_NULL;
    this.view.setPage('c_state', BuildState.PAGES.indexOf(this.m_strStatePage));
    if (land.outType) this.m_barHarvestBar.icon = ResConfig.getMainInterfaceRes(land.outType);
    this.timeUpdate();
    this.frameUpdate();
  }

  timeUpdate(): void {
    const { land } = this;
    if (!land) return;
    if (this.m_strStatePage === BuildState.STATE_NULL && land.isHarvest()) {
      this.update();
      return;
    }
    const free = this.m_strStatePage === BuildState.STATE_UPLEVEL && land.isUplevelFree();
    this.m_btnUpLevelFree.visible = free;
    this.comUplevelBar.setPage('isFree', free ? 1 : 0);
    if (this.m_strStatePage === BuildState.STATE_HARVEST)
      this.m_barHarvestBar.setPage('full', land.isProduceFull() ? 1 : 0);
    const wait =
      this.ringOpen || this.m_strStatePage !== BuildState.STATE_NULL || !land.lastResHarvestTime
        ? 0
        : land.getShowHarvestTime();
    this.view.getChild('text_time').text = wait > 0 ? ComFunConfig.frameTime(wait) : '';
  }

  frameUpdate(): void {
    if (this.m_strStatePage !== BuildState.STATE_UPLEVEL) return;
    const { land } = this;
    if (!land) return;
    this.m_barUplevel.max = land.upgradeMaxTime;
    this.m_barUplevel.value = land.getUpgradeCurTime(false);
    this.m_barUplevel.text = ComFunConfig.frameTime(land.getUpgradeNeedTime());
  }

  setRing(open: boolean): void {
    this.ringOpen = open;
    this.timeUpdate();
  }

  showLockTip(level: number): void {
    this.m_btnLock.setPage('c_tips', level > 0 ? 1 : 0);
    if (level > 0)
      this.m_btnLock.getChild('text_lock').text = TemplateReader.getLanguageById2(Text.BUILDING_LEVEL, level);
  }

  // Controls

  onClickBuildCD(): void {
    openPanel(P.BUILD_UPLEVEL_CD_WND, { landID: this.m_buildLandID });
  }

  onClickBuildFree(): void {
    ManorLogic.sendManorCDBuildReq({ landID: this.m_buildLandID });
  }

  onClickHarvest(): void {
    QF_SoundManager.playOtherSound(HARVEST_SOUND);
    ManorLogic.sendManorAcqSilverFoodAndResourcesReq({ landID: this.m_buildLandID });
  }

  setHarvestFlicker(on: boolean): void {
    this.view.setPage('c_harvestAni', on ? 1 : 0);
    if (on) stage.once('up', this, this.endFlicker);
    else stage.off('up', this, this.endFlicker);
  }

  private endFlicker(): void {
    this.setHarvestFlicker(false);
  }

  isHarvestFlicker(): boolean {
    return this.view.getController('c_harvestAni').selectedIndex === 1;
  }

  // Shows

  /** What was harvested flies to the stocks. */
  eventBuildHarvest(amount: string): void {
    const product = this.land?.outType;
    if (product && !ManageBasis.PanelManage.IsNoMainUIShow() && Number(amount) > 0) {
      ManageBasis.TweenEffect.createGetItemEffect(
        Object.assign(new ItemEffectTweenData(), {
          data: `${D.COST_TYPE_ITEM}:${product}:${amount}`,
          dropCom: this.m_barHarvestBar,
          targetCom: ManageBasis.classes.MainInterface.getRes(product),
        }),
      );
    }
    this.update();
  }

  eventBuildUpLevel(): void {
    this.playOnce('ani_build', 'name_uplevel_ani');
  }

  playRemoveAni(): void {
    this.playOnce('ani_remove', 'NAME_ANI_REMOVE');
  }

  private playOnce(clipName: string, name: string): void {
    const clip = UiPackage.create('UIAni', clipName) as UiMovieClip | null;
    if (!clip) return;
    clip.name = name;
    clip.touchable = false;
    clip.setPivot(0.5, 0.5, true);
    clip.setXY(this.view.width / 2, this.view.height);
    clip.setPlaySettings(
      0,
      -1,
      1,
      -1,
      Callback.of(null, () => clip.dispose()),
    );
    this.view.addChild(clip);
  }
}

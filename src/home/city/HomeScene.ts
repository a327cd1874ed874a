import { ADVISER_HERO } from '../../core/adviserHero';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { timer } from '../../engine/Timers';
import { SceneBasis } from '../../ui/framework/SceneBasis';
import { BuildData } from '../BuildData';
import { inCity } from './inCity';
import { toNextBuilding } from '../toNextBuilding';
import { buildingOf } from '../../ui/widgets/sourceNeeds';

const SEASON_PLOTS_TEXT = 702303;
const FIRST_SEASON_PLOT = 30;

/** Scene of the player's city. */
export class HomeScene extends SceneBasis {
  private static _inst: HomeScene | null = null;

  constructor() {
    super();
    HomeScene._inst = this;
  }

  static get inst(): HomeScene {
    return (HomeScene._inst ??= new HomeScene());
  }

  override SceneEnable(): void {
    super.SceneEnable();
    openPanel(P.HOME_MAP);
    openPanel(P.MAIN_INTERFACE);
    ManageBasis.PanelManage.ReductionUILevel(P.COMMON_WARNEFFECT);
    GameEventManager.on(E.SCENE_JUMP_ANIMATION_HIDE, this, this.scheduleSeasonPlots);
    GameEventManager.on(E.HOME_BUILD_SKIN_UPDATE, this, this.wearLook);
  }

  override SceneDisable(): void {
    super.SceneDisable();
    ManageBasis.PanelManage.hidePanel(P.HOME_MAP);
    GameEventManager.offAllCaller(this);
    timer.clearAll(this);
  }

  override onDestroy(): void {
    super.onDestroy();
    HomeScene._inst = null;
  }

  /**
   * Shows the building that a link names, the next building to upgrade (`bd_next`), or a building with a harvest. The
   * link "bd_viewbytype:1001_harvest" means a building of type 1001 that can be harvested.
   */
  override jumpTo(parameters: ReadonlyMap<string, string>): void {
    const [key, value] = [...parameters].find(([name]) => name.startsWith('bd_')) ?? [];
    if (!key || !value) return;
    inCity(() => {
      if (key === 'bd_next') toNextBuilding();
      else showLinkedBuilding(key, value);
    });
  }

  /**
   * Loads the scene again after a change of the city skin, because another skin has its own positions and pictures. The
   * scene handles the reply, because the skin dialog may already be closed.
   */
  private wearLook(): void {
    ManageBasis.PanelManage.hidePanel(P.CHANGE_SKIN_DLG);
    ManageBasis.SceneManage.changeScene(SceneType.HOME, true);
  }

  // Showing the player once the plots that a new season (a contest of four servers) adds to his city

  private get isNewSeason(): boolean {
    const seen = Number(GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_CROSSSERVER_SEE_BUILD));
    return seen < (ManageBasis.CrossServerLogic?.getSeason() ?? 0);
  }

  /** Called when the player has entered the city. */
  private scheduleSeasonPlots(): void {
    if (this.isNewSeason) timer.loop(1000, this, this.showSeasonPlots);
  }

  /** Tries every second to show the plots, until no panel or tutorial covers the city and the first plot is open. */
  private showSeasonPlots(): void {
    const { PanelManage, CrossServerLogic } = ManageBasis;
    const isPanelOpening = PanelManage.AddPackagePid.size > 0;
    const isCityCovered = SysGameConfig.GUIDE_ONGOING || PanelManage.IsNoMainUIShow() || isPanelOpening;
    if (isCityCovered) return;
    if (!CrossServerLogic?.isCrossService() || !this.isNewSeason) return;
    const plot = BuildData.instance.getBuildInfoByLandID(FIRST_SEASON_PLOT);
    const isPlotOpen = !!plot && !plot.nUnlockLevel;
    // The adviser explains the plots in the panel `GUIDE_DIALOG_TALK`.
    if (!isPlotOpen || !PanelManage.isReady(P.GUIDE_DIALOG_TALK)) return;
    timer.clear(this, this.showSeasonPlots);
    // Remembers the season, so that its plots are shown only once.
    GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_CROSSSERVER_SEE_BUILD, CrossServerLogic.getSeason());
    GameEventManager.event(E.BUILD_SEE_BUILD_LAND, FIRST_SEASON_PLOT);
    explainSeasonPlots();
  }
}

/** Shows the building that a link names. If the player has none, shows a building with a harvest. */
function showLinkedBuilding(key: string, value: string): void {
  const building = buildingOf(key, value);
  if (!building) {
    GameEventManager.event(E.BUILD_SEE_HARVEST);
    return;
  }
  const [flickeringButton, opensRing, highlightsHarvest] = ['', false, value.endsWith('_harvest')];
  GameEventManager.event(E.BUILD_SEE_BUILD_OPEN, [building.landID, flickeringButton, opensRing, highlightsHarvest]);
}

/** The adviser says that the new plots yield treasure. */
function explainSeasonPlots(): void {
  const { PanelManage } = ManageBasis;
  const talk = PanelManage.getPanelUIParam(P.GUIDE_DIALOG_TALK);
  if (!talk) return;
  Object.assign(talk, {
    heroid: ADVISER_HERO,
    maskAlpha: 0.5,
    talk: TemplateReader.getLanguageById(SEASON_PLOTS_TEXT),
    isNeedClosk: true,
  });
  // If the adviser is already talking, his panel stays open and shows this text instead.
  const [closesIfOpen, reopensIfOpen] = [false, false];
  PanelManage.showPanel(P.GUIDE_DIALOG_TALK, talk, null, closesIfOpen, reopensIfOpen);
}

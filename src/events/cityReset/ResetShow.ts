import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { openWhenFree } from '../../core/openWhenFree';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';

/** Heroes who speak during the animation, and their texts. */
const ALARM = { hero: 40001, text: 108451 } as const;
const ENCOURAGEMENT = { hero: 1023, text: 108450 } as const;
const PANELS_OF_ANIMATION = [P.EPICTASKS_WRTINGOFF, P.GUIDE_DIALOG_TALK, P.EPICTASKS_CITYSUBMERGE];
/**
 * If no panel of the animation is open for this many seconds, the animation is stuck and is ended. The burning of the
 * cities alone takes seven seconds.
 */
const SECONDS_UNTIL_STUCK = 20;

/**
 * Animation of a reset of the world: a picture, a cry for help, burning cities, the list of lost cities, and a word of
 * comfort. Meanwhile the map ignores taps and the main interface is hidden, so `endAnimation` must run whenever the
 * animation is interrupted.
 */
export class ResetShow {
  private static secondsWithoutPanel = 0;

  static beginAnimation(): void {
    CharData.m_bCityShowReset = false;
    GameDataConfig.IS_RESET_SERVETMISSION = true;
    ResetShow.secondsWithoutPanel = 0;
    timer.loop(1000, ResetShow, ResetShow.endIfStuck);
  }

  /** The animation must not interrupt a battle or the tutorial. */
  static isBadTime(): boolean {
    return SysGameConfig.GUIDE_ONGOING || ManageBasis.SceneManage.CurrSceneID === SceneType.BATTLE;
  }

  /**
   * Waits until the player has finished what he is writing or deciding, because the animation takes him to the world
   * map.
   */
  static beginWhenFree(): void {
    openWhenFree('result', ResetShow.open);
  }

  private static open(): void {
    openPanel(P.EPICTASKS_WRTINGOFF);
  }

  /** A hero calls for help on the world map, where the cities burn afterwards. */
  static callForHelp(): void {
    const talk = () => ResetShow.showTalk(ALARM, ResetShow.burnCities);
    const { SceneManage } = ManageBasis;
    if (SceneManage.CurrSceneID === SceneType.WMAP) talk();
    else SceneManage.changeScene(SceneType.WMAP, true, Callback.of(null, talk));
  }

  /** A hero says something. `onEnd` is called when the player has closed his words. */
  private static showTalk({ hero, text }: { hero: number; text: TextId }, onEnd: () => void): void {
    openPanel(P.GUIDE_DIALOG_TALK, {
      heroid: hero,
      side: 1,
      maskAlpha: 0.5,
      isNeedClosk: true,
      talk: TemplateReader.getLanguageById(text),
      successCallback: Callback.of(null, onEnd),
    });
  }

  /** Shows on the world map how the cities burn. The map itself opens the list of lost cities afterwards. */
  private static burnCities(): void {
    const { WorldMap, PanelManage } = ManageBasis;
    // A change of the scene removes the map, and so interrupts the animation.
    GameEventManager.on(GameEventType.SCENE_CHANGE_BEGIN, ResetShow, ResetShow.endAnimation);
    WorldMap.inst?.WMapCityReset();
    PanelManage.hidePanel(P.MAIN_INTERFACE);
  }

  /** Last talk of the animation. Skipped if the animation was interrupted while the list of cities was open. */
  static showLastTalk(): void {
    if (!GameDataConfig.IS_RESET_SERVETMISSION) return;
    ResetShow.showTalk(ENCOURAGEMENT, () => {
      ResetShow.endAnimation();
      openPanel(P.SERVER_MISSION, { tab: 0 });
    });
    if (ManageBasis.classes.CrossSettlementLogic.inst.isShowSettlement()) openPanel(P.COMMON_CROSS_SETTLEMENT);
  }

  /** Called every second during the animation. */
  private static endIfStuck(): void {
    const { PanelManage, SceneManage } = ManageBasis;
    const isRunning = SceneManage.IsChangeScene || PANELS_OF_ANIMATION.some((step) => PanelManage.IsPanelShow(step));
    ResetShow.secondsWithoutPanel = isRunning ? 0 : ResetShow.secondsWithoutPanel + 1;
    if (ResetShow.secondsWithoutPanel >= SECONDS_UNTIL_STUCK) ResetShow.endAnimation();
  }

  /**
   * Ends the animation of the lost cities (reset of the world) at any point, and makes the map and the main interface
   * usable again.
   */
  static endAnimation(): void {
    timer.clearAll(ResetShow);
    GameEventManager.offAllCaller(ResetShow);
    const isRunning = GameDataConfig.IS_RESET_SERVETMISSION;
    if (!isRunning) return;
    GameDataConfig.IS_RESET_SERVETMISSION = false;
    const { PanelManage, SceneManage, WorldMap } = ManageBasis;
    WorldMap.inst?.WMapCityResetEnd();
    if (SceneManage.CurrSceneID === SceneType.WMAP && !PanelManage.IsPanelShow(P.MAIN_INTERFACE))
      openPanel(P.MAIN_INTERFACE);
  }

  static receiveLogin(): void {}

  static clearData(): void {
    ResetShow.endAnimation();
  }
}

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
import { whenFree } from '../../core/unasked';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';

/** Who speaks, and what. */
const ALARM = { hero: 40001, text: 108451 } as const;
const ENCOURAGEMENT = { hero: 1023, text: 108450 } as const;
const STEPS = [P.EPICTASKS_WRTINGOFF, P.GUIDE_DIALOG_TALK, P.EPICTASKS_CITYSUBMERGE];
/** Seconds without any of them on the screen; the burning of the cities takes seven. */
const STUCK_AFTER = 20;

/**
 * The show of how the land takes its cities back: a picture, a cry for help, cities that burn one after another, the
 * list of what is lost, and a word of comfort. Meanwhile the map takes no taps and the main interface is hidden, so
 * whatever cuts the show short has to end it.
 */
export class ResetShow {
  private static idle = 0;

  static begin(): void {
    CharData.m_bCityShowReset = false;
    GameDataConfig.IS_RESET_SERVETMISSION = true;
    ResetShow.idle = 0;
    timer.loop(1000, ResetShow, ResetShow.watch);
  }

  /** Nobody is torn out of a battle or his lessons. */
  static isBadTime(): boolean {
    return SysGameConfig.GUIDE_ONGOING || ManageBasis.SceneManage.CurrSceneID === SceneType.BATTLE;
  }

  /** It leads to the map: what the player writes or decides comes first. */
  static beginAtRest(): void {
    whenFree('result', ResetShow.open);
  }

  private static open(): void {
    openPanel(P.EPICTASKS_WRTINGOFF);
  }

  static callForHelp(): void {
    const talk = () => ResetShow.say(ALARM, ResetShow.burn);
    const { SceneManage } = ManageBasis;
    if (SceneManage.CurrSceneID === SceneType.WMAP) talk();
    else SceneManage.changeScene(SceneType.WMAP, true, Callback.of(null, talk));
  }

  private static say({ hero, text }: { hero: number; text: TextId }, then: () => void): void {
    openPanel(P.GUIDE_DIALOG_TALK, {
      heroid: hero,
      side: 1,
      maskAlpha: 0.5,
      isNeedClosk: true,
      talk: TemplateReader.getLanguageById(text),
      successCallback: Callback.of(null, then),
    });
  }

  private static burn(): void {
    const { WorldMap, PanelManage } = ManageBasis;
    GameEventManager.on(GameEventType.SCENE_CHANGE_BEGIN, ResetShow, ResetShow.end);
    WorldMap.inst?.WMapCityReset();
    PanelManage.hidePanel(P.MAIN_INTERFACE);
  }

  /** Nothing, when the show was cut short and the list went with it. */
  static comfort(): void {
    if (!GameDataConfig.IS_RESET_SERVETMISSION) return;
    ResetShow.say(ENCOURAGEMENT, () => {
      ResetShow.end();
      openPanel(P.SERVER_MISSION, { tab: 0 });
    });
    if (ManageBasis.classes.CrossSettlementLogic.inst.isShowSettlement()) openPanel(P.COMMON_CROSS_SETTLEMENT);
  }

  private static watch(): void {
    const { PanelManage, SceneManage } = ManageBasis;
    const isGoingOn = SceneManage.IsChangeScene || STEPS.some((step) => PanelManage.IsPanelShow(step));
    ResetShow.idle = isGoingOn ? 0 : ResetShow.idle + 1;
    if (ResetShow.idle >= STUCK_AFTER) ResetShow.end();
  }

  /** Gives the map and the main interface back, however far the show has come. */
  static end(): void {
    timer.clearAll(ResetShow);
    GameEventManager.offAllCaller(ResetShow);
    if (!GameDataConfig.IS_RESET_SERVETMISSION) return;
    GameDataConfig.IS_RESET_SERVETMISSION = false;
    const { PanelManage, SceneManage, WorldMap } = ManageBasis;
    WorldMap.inst?.WMapCityResetEnd();
    if (SceneManage.CurrSceneID === SceneType.WMAP && !PanelManage.IsPanelShow(P.MAIN_INTERFACE))
      openPanel(P.MAIN_INTERFACE);
  }

  static receiveLogin(): void {}

  static clearData(): void {
    ResetShow.end();
  }
}

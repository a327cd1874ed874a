import { BattleType } from '../core/BattleType';
import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { hostPage } from '../core/hostPage';
import { currentGuideStep } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { NO_ANSWER, Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { battleSetup, type SetupMessage } from './battleSetup';
import { BattleData } from './sim/BattleData';
import { BattleLog } from './sim/BattleLog';
import { BattleLogic } from './sim/BattleLogic';
import { BattleProcessControler } from './sim/BattleProcessControler';
import { BattleTemplate } from './sim/BattleTemplate';
import { BattleState, PlayType } from './sim/states';
import type { BattleOptions, BattleSetup } from './sim/types';
import { MessageBoxKind } from '../core/MessageBoxKind';

export type RewardsReply = Reply<'ProtoCampaign_CampaignBattleCallBackReq'>;
type BattleResult = Reply<'ProtoCampaign_CampaignBattleResultReq'>;

interface Report {
  type: number;
  instId: number;
  star: number;
  validStr: string;
}

/** The part of the battle scene that `CampaginLogic` calls while the scene is shown. */
interface ShownBattle {
  battleData: BattleData;
  battleinit(battle: BattleData): void;
  battleEndServerResp(decode: boolean): void;
  closeBattle(): void;
}

/**
 * Functions of the screen that `CampaginLogic` calls. They are passed in at start-up, because their modules import
 * `CampaginLogic` and not the other way round.
 */
export interface BattleScreen {
  /** Shows the layer that blocks taps until the reply to a request (`code`) arrives. */
  starWait(code: number): void;
  stopWait(code: number): void;
  /** Device settings, which a battle copies when it begins. */
  options(): BattleOptions;
  /** Loads the battle's files, changes to the battle scene and closes the panels over it. */
  showScene(battle: BattleData, shown: () => void): void;
  /** The battle scene while it is the current one. */
  scene(): ShownBattle | undefined;
  /** Receives a setup for the battle editor. */
  editBattle(setup: BattleSetup): void;
  /** Called when a line-up battle (example of a recommended team) or a sparring match begins. */
  watchBattle(setup: BattleSetup): void;
}

const { API } = Proto;
/**
 * In these battle types the server computes the result itself and sends the rewards before the battle has been shown.
 */
const SETTLED_BY_SERVER = new Set([
  BattleType.COMBAT_TYPE_JJC,
  BattleType.COMBAT_TYPE_TOWER,
  BattleType.COMBAT_TYPE_LEGION_BOSS,
]);

const CUT_OFF_TEXT = 1106150;
/** Value of `GameConfig.debugMsg` for developers. */
const FOR_DEVELOPERS = 3;

/** Whether a developer tests battles: the server computes each battle ten times, and the client logs the results. */
const isBattleTest = (): boolean => GameConfig.debugMsg === FOR_DEVELOPERS && !!hostPage.testBat10;

function sendTestBattle(battle: { type: number; bfid: number; params?: string }): void {
  ManageBasis.PlayerLogic.sendPlayerComRwdSign('testBat10', JSON.stringify(battle));
}

/**
 * Starts and ends every battle. All battles of the client use the same `BattleData`.
 *
 * `reqBattleInfo` requests the setup of a battle. `recvBattleInfo` receives it, and opens the scene that shows the
 * battle. At the end, the scene calls `reqBattleRewards`, which reports the result to the server. The reply contains the
 * rewards: `recvBattleRewards` passes them to the game mode, and lets the scene show the result.
 *
 * Some battles take another course:
 *
 * - The server computes the battles in `SETTLED_BY_SERVER` itself. Their rewards usually arrive while the battle is
 *   still being shown, and wait in `resultResp` for its end.
 * - Battles that were requested with `jump` are not shown. They end as soon as `recvBattleResult` is called.
 * - If the player leaves any other battle early, its rewards are not shown. Until they arrive, `escape` has its type.
 * - If the connection was lost during a battle, `leaveAfterReconnect` decides how the battle ends.
 */
export class CampaginLogic {
  static readonly BattleIntervalTime = 2;
  static screen: BattleScreen;

  static battleData: BattleData | undefined;
  /** Whether the current battle is computed without being shown. */
  static jump = false;
  /** Decides what a received setup without a `type` is for: the tutorial if true, otherwise the battle editor. */
  static guide = false;
  /** Type of the battle that the player left early. Its rewards are not shown. */
  static escape: number | undefined;
  /** Rewards that have arrived before the end of the battle on the screen. The player sees them at its end. */
  static resultResp: RewardsReply | undefined;
  static lastReqBattleTime = 0;
  static maxAssist = 0;
  /** Whether a shown battle has ended, but the server has not sent its rewards yet. */
  private static waitsForResult = false;
  /** Report of the shown battle, until the server's reply arrives. */
  private static report: Report | undefined;
  /** Functions of the game modes that receive the rewards, by battle type. */
  private static readonly resultHooks = new Map<number, (reply: RewardsReply) => void>();

  /** Registers the function with which a game mode receives the rewards of its battles. */
  static onResult(types: number | number[], hook: (reply: RewardsReply) => void): void {
    for (const type of [types].flat()) CampaginLogic.resultHooks.set(type, hook);
  }

  static init(screen: BattleScreen): void {
    CampaginLogic.screen = screen;
    BattleLog.clock = () => TimeUtil.curTimeStamp;
    BattleLog.output = (line, isError) => (isError ? console.error(line) : console.debug(line));
    GameEventManager.on(GameEventType.REQUEST_FAILED, CampaginLogic, CampaginLogic.requestFailed);
  }

  /** Forgets everything when the player logs out, also rewards that were still to be shown. */
  static clearData(): void {
    CampaginLogic.jump = false;
    CampaginLogic.guide = false;
    CampaginLogic.escape = undefined;
    CampaginLogic.resultResp = undefined;
    CampaginLogic.waitsForResult = false;
    CampaginLogic.report = undefined;
    for (const shown of [showRewards, showCutOffMessage])
      GameEventManager.off(GameEventType.SCENE_CHANGE_COMPLETE, CampaginLogic, shown);
    CampaginLogic.lastReqBattleTime = 0;
    CampaginLogic.maxAssist = 0;
  }

  // Requesting a battle

  /**
   * Requests the setup of a battle, which then begins. With `jump`, only its result is shown. Otherwise, returns false
   * and does nothing if the last battle was requested less than `BattleIntervalTime` seconds ago.
   */
  static reqBattleInfo(type: number, instId: number, params?: string, jump = false): boolean {
    if (isBattleTest()) {
      sendTestBattle({ type, bfid: instId, params });
      return true;
    }
    const now = TimeUtil.curTimeStamp;
    const isTooSoon = now - CampaginLogic.lastReqBattleTime < CampaginLogic.BattleIntervalTime;
    if (isTooSoon && !jump) return false;
    CampaginLogic.lastReqBattleTime = now;
    CampaginLogic.jump = jump;
    // Rewards of an earlier battle must not be shown for this one.
    if (SETTLED_BY_SERVER.has(type)) {
      CampaginLogic.resultResp = undefined;
      CampaginLogic.waitsForResult = false;
    }
    // Blocks taps until this reply arrives.
    CampaginLogic.screen.starWait(CampaginLogic.awaitedReply);
    // `once`: another request for the same battle is not sent before the reply.
    Requests.send(API.ProtoCampaign_CampaignBatValidReq, { type, instId, params }, { once: instId });
    return true;
  }

  /** After requesting a battle, the player waits for its setup or, if the battle is not shown, for its rewards. */
  private static get awaitedReply(): number {
    return CampaginLogic.jump ? API.ProtoCampaign_CampaignBattleCallBackReq : API.ProtoCampaign_CampaignBatValidReq;
  }

  /** Requests the tutorial's battle or one for the battle editor. */
  static instBattleReq(instAtkId: number, instDefId: number, guide: boolean): void {
    CampaginLogic.jump = false;
    CampaginLogic.guide = guide;
    Requests.send(API.ProtoCampaign_CampaignInstBattleReq, { instAtkId, instDefId });
  }

  /** Nothing to do: the setup arrives in a separate message. */
  static recvInstBattle(): void {}

  static viewCommendReq(type: number, instId: number): void {
    CampaginLogic.jump = false;
    Requests.send(API.ProtoCampaign_CampaignViewCommendReq, { instId, type });
  }

  static reqViewReport(reportId: string | number): void {
    CampaginLogic.jump = false;
    Requests.send(API.ProtoCampaign_CampaignViewReportReq, { reportId: String(reportId) });
  }

  // Starting a battle

  /** Receives the setup of a requested battle and begins it. */
  static recvBattleInfo(message: SetupMessage): void {
    CampaginLogic.screen.stopWait(API.ProtoCampaign_CampaignBatValidReq);
    const setup = battleSetup(message);
    const { guide: isTutorial } = CampaginLogic;
    // Only the tutorial and the battle editor for developers use setups without a type.
    const isForEditor = setup.type === 0 && !isTutorial;
    if (isForEditor) {
      CampaginLogic.screen.editBattle(setup);
      return;
    }
    CampaginLogic.beiginBattle(setup, isTutorial);
    CampaginLogic.guide = false;
  }

  /** Recorded battles are only watched, whatever their type: no result is reported. */
  static recvViewReport(message: SetupMessage): void {
    CampaginLogic.beginBattle(battleSetup(message), PlayType.WATCH);
  }

  /**
   * Decides by the battle's type how the player takes part in it. Sample battles and friendly fights are only watched.
   * `beginBattle` then opens the scene.
   */
  static beiginBattle(setup: BattleSetup, guide = false): void {
    const { type } = setup;
    // The server computes battles in the tower, and only their result is shown.
    if (type === BattleType.COMBAT_TYPE_TOWER) return;
    const isOnlyWatched = type === BattleType.COMBAT_TYPE_LINEUP || type === BattleType.COMBAT_TYPE_QIECUO;
    // Battles of the tutorial and of the battle editor belong to no game mode.
    const hasNoMode = type === 0;
    if (isOnlyWatched) {
      CampaginLogic.screen.watchBattle(setup);
      CampaginLogic.beginBattle(setup, PlayType.WATCH);
    } else if (hasNoMode) CampaginLogic.beginBattle(setup, guide ? PlayType.TUTORIAL : PlayType.SANDBOX);
    else CampaginLogic.beginBattle(setup, PlayType.FIGHT);
  }

  /** Opens the battle scene with a new battle. */
  static beginBattle(setup: BattleSetup, playType: PlayType): void {
    const battle = (CampaginLogic.battleData ??= new BattleData());
    CampaginLogic.report = undefined;
    // Reads the constants and buffs again, because a server may have sent new tables since the last battle.
    BattleTemplate.initConfig();
    battle.options = CampaginLogic.screen.options();
    // Creates the units, and reads the options.
    battle.data = setup;
    battle.playType = playType;
    CampaginLogic.screen.showScene(battle, () => CampaginLogic.changeBattleSceneSuccess(battle));
  }

  static changeBattleSceneSuccess(battle: BattleData): void {
    CampaginLogic.screen.scene()?.battleinit(battle);
  }

  // Ending a battle

  /**
   * Receives the server's result of the current battle. A battle that is shown keeps it for the case that the player
   * skips the rest. A battle that is not shown ends with it.
   */
  static recvBattleResult(result: BattleResult): void {
    const { battleData: battle, jump: isHidden } = CampaginLogic;
    if (!battle) return;
    // `mask` identifies the battle.
    const isOfThisBattle = battle.mask === result.mask;
    if (!isHidden) {
      if (isOfThisBattle) battle.quickResult = result.battleStr;
      return;
    }
    // Only one hidden battle runs at a time, so its result needs no `mask`.
    const isOfOtherBattle = !isOfThisBattle && !!result.mask;
    if (isOfOtherBattle) return;
    // If the server has sent no result, computes it here.
    battle.quickResult = result.battleStr || computeResult(battle);
    BattleLogic.decodeResultStr(battle, battle.quickResult);
    CampaginLogic.reqBattleRewards(battle.type, battle.instId, battle.star, battle.quickResult);
  }

  /** Called at the end of a battle, or when the player leaves it (`escape`): reports its result to get the rewards. */
  static reqBattleRewards(type: number, instId: number, star: number, validStr: string, escape = false): void {
    // The server has computed the result itself and needs no report.
    if (SETTLED_BY_SERVER.has(type)) {
      CampaginLogic.showServerRewards(escape);
      return;
    }
    const report = { type, instId, star, validStr };
    if (escape) {
      // `recvBattleRewards` ignores the reply for this type.
      CampaginLogic.escape = type;
      CampaginLogic.report = undefined;
    } else {
      CampaginLogic.escape = undefined;
      // If the connection is lost before the reply arrives, `askForResult` sends the report again.
      CampaginLogic.report = report;
    }
    CampaginLogic.sendReport(report);
  }

  /**
   * Called at the end of a battle whose result the server has computed. Its rewards have usually arrived while the
   * battle was shown, and were kept until now.
   */
  private static showServerRewards(hasLeftBattle: boolean): void {
    const { resultResp: keptRewards } = CampaginLogic;
    CampaginLogic.resultResp = undefined;
    if (!keptRewards) {
      // The player waits for the rewards, unless he has left the battle.
      CampaginLogic.waitsForResult = !hasLeftBattle;
      return;
    }
    CampaginLogic.waitsForResult = false;
    // The rewards are shown now and not kept again if `replayed` is set.
    const replayed = true;
    CampaginLogic.recvBattleRewards(keptRewards, replayed);
    // The battle scene is closing, so the rewards are also shown outside of it.
    if (hasLeftBattle) CampaginLogic.showOutside(keptRewards);
  }

  /** Sends nothing while disconnected; `askForResult` retries after reconnecting. */
  private static sendReport(report: Report): void {
    if (!ManageBasis.GameSocket.canSend()) return;
    const guide = currentGuideStep();
    Requests.send(API.ProtoCampaign_CampaignBattleCallBackReq, report, { once: report.instId, guide });
  }

  /**
   * Receives the rewards of a battle and shows them, or keeps them until the battle on the screen has ended. Then
   * `showServerRewards` passes them to this function again (`replayed`).
   */
  static recvBattleRewards(reply: RewardsReply, replayed = false): void {
    const { type } = reply;
    const { escape: typeOfLeftBattle } = CampaginLogic;
    if (type === typeOfLeftBattle) {
      // The player does not see the rewards of a battle that he has left.
      CampaginLogic.escape = undefined;
      return;
    }

    // The rewards are the reply to the client's report of the battle, which need not be sent again.
    if (CampaginLogic.report?.type === type) CampaginLogic.report = undefined;
    const scene = CampaginLogic.screen.scene();
    // The window with the battle's result shows these rewards.
    if (scene) Object.assign(scene.battleData, { resultServer: reply, rewardGet: true });
    const isTower = type === BattleType.COMBAT_TYPE_TOWER;
    if (isTower) {
      // The window of the tower shows the results of its battles. It has stored a function for this.
      CampaginLogic.resultHooks.get(type)?.(reply);
      return;
    }

    const isBattleStillShown = SETTLED_BY_SERVER.has(type) && !CampaginLogic.waitsForResult && !replayed;
    if (isBattleStillShown) {
      // `showServerRewards` reads this at the end of the battle.
      CampaginLogic.resultResp = reply;
      return;
    }
    CampaginLogic.waitsForResult = false;
    CampaginLogic.resultHooks.get(type)?.(reply);
    if (!scene) return;
    CampaginLogic.stopWaitForHidden();
    scene.battleEndServerResp(CampaginLogic.jump);
  }

  /** Unblocks taps after a battle that is not shown: the player has been waiting for its rewards. */
  private static stopWaitForHidden(): void {
    if (CampaginLogic.jump) CampaginLogic.screen.stopWait(API.ProtoCampaign_CampaignBattleCallBackReq);
  }

  /** Shows rewards at once or, if the battle scene is still open, after the change to the next scene. */
  private static showOutside({ dropStr }: RewardsReply): void {
    if (CampaginLogic.screen.scene())
      GameEventManager.once(GameEventType.SCENE_CHANGE_COMPLETE, CampaginLogic, showRewards, [dropStr]);
    else showRewards(dropStr);
  }

  // Failed requests and lost connections

  /** Called when any request (`code`) has failed. */
  private static requestFailed(code: number, errno: number): void {
    if (code === API.ProtoCampaign_CampaignBattleCallBackReq) {
      // `NO_ANSWER` means that the connection was lost, not that the server refused the report. After reconnecting, the
      // report is sent again or its reply arrives late.
      if (errno !== NO_ANSWER) CampaginLogic.reportRefused();
    } else if (code === API.ProtoCampaign_CampaignBatValidReq) {
      // There is no battle, so the player may try again at once.
      CampaginLogic.lastReqBattleTime = 0;
      CampaginLogic.screen.stopWait(CampaginLogic.awaitedReply);
    }
  }

  /**
   * Called when the server has refused the battle report. No result will follow, so the battle is closed, unless the
   * player has left it already.
   */
  private static reportRefused(): void {
    CampaginLogic.report = undefined;
    const hasLeftBattle = CampaginLogic.escape !== undefined;
    if (hasLeftBattle) {
      CampaginLogic.escape = undefined;
      return;
    }
    CampaginLogic.stopWaitForHidden();
    CampaginLogic.screen.scene()?.closeBattle();
  }

  /** Called after reconnecting. Breaks off a battle that is still running. Returns whether the player must leave it. */
  static leaveAfterReconnect(): boolean {
    const { battleData: battle, resultResp: rewardsForLater } = CampaginLogic;
    const hasEnded = battle?.state === BattleState.ENDED;
    if (hasEnded) {
      // The player stays in the battle scene to see the result. If it was lost with the connection, requests it again.
      Requests.afterMissed(CampaginLogic.askForResult);
      return false;
    }
    if (rewardsForLater) {
      // The server sends the rewards of some battles before their end on the screen. The player gets them now.
      CampaginLogic.resultResp = undefined;
      CampaginLogic.resultHooks.get(rewardsForLater.type)?.(rewardsForLater);
      CampaginLogic.showOutside(rewardsForLater);
      return true;
    }
    const isDefeat = battle && CampaginLogic.losesByLeaving(battle);
    // Explains the defeat as soon as the player is in another scene.
    if (isDefeat) GameEventManager.once(GameEventType.SCENE_CHANGE_COMPLETE, CampaginLogic, showCutOffMessage);
    return true;
  }

  /**
   * Called after a reconnection, when all missed messages have arrived. Sends the battle report again if it has no
   * reply yet. Without a report, closes a battle whose rewards are still missing.
   */
  private static askForResult(this: void): void {
    const { report, waitsForResult, screen } = CampaginLogic;
    if (report) CampaginLogic.sendReport(report);
    else if (waitsForResult) screen.scene()?.closeBattle();
  }

  /** Whether leaving the battle counts as a defeat. Other battles are decided by the server or have no consequences. */
  static losesByLeaving({ playType, type }: BattleData): boolean {
    return playType === PlayType.FIGHT && !SETTLED_BY_SERVER.has(type);
  }
}

/** Runs a battle without showing it. Returns its result text. */
function computeResult(battle: BattleData): string {
  const controller = BattleProcessControler.createProcessCtrl();
  controller.init(battle, undefined, true);
  return controller.jumpBattleToEnd();
}

function showCutOffMessage(): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.NOTICE,
    content: TemplateReader.getLanguageById(CUT_OFF_TEXT),
  });
}

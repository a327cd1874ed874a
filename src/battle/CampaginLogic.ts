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

export type RewardsReply = Reply<'ProtoCampaign_CampaignBattleCallBackReq'>;
type BattleResult = Reply<'ProtoCampaign_CampaignBattleResultReq'>;

interface Report {
  type: number;
  instId: number;
  star: number;
  validStr: string;
}

/** What the exchange calls of the battle scene while that is on screen. */
interface ShownBattle {
  battleData: BattleData;
  battleinit(battle: BattleData): void;
  battleEndServerResp(decode: boolean): void;
  closeBattle(): void;
}

/** The screen around a battle; handed over at start-up, since it knows the exchange and not the other way round. */
export interface BattleScreen {
  /** The mask that keeps the player waiting, by request code. */
  starWait(code: number): void;
  stopWait(code: number): void;
  /** Settings of the device that a battle takes over when it begins. */
  options(): BattleOptions;
  /** Loads what a battle shows, changes to the battle scene and closes the panels over it. */
  showScene(battle: BattleData, shown: () => void): void;
  /** The battle scene while it is the current one. */
  scene(): ShownBattle | undefined;
  /** A setup for the battle editor, if that is open. */
  editBattle(setup: BattleSetup): void;
  /** A line-up or a sparring match begins. */
  watchBattle(setup: BattleSetup): void;
}

const { API } = Proto;
/** The server settles these itself and sends their rewards before the battle is over. */
const SETTLED_BY_SERVER = new Set([
  BattleType.COMBAT_TYPE_JJC,
  BattleType.COMBAT_TYPE_TOWER,
  BattleType.COMBAT_TYPE_LEGION_BOSS,
]);

const CUT_OFF_TEXT = 1106150;

/**
 * The one way into and out of every battle: asks for a setup, starts the battle, reports its end and hands the rewards to the mode
 * that asked. All of the client's battles use one `BattleData`.
 */
export class CampaginLogic {
  static readonly BattleIntervalTime = 2;
  static screen: BattleScreen;

  static battleData: BattleData | undefined;
  /** The current battle is resolved without being played. */
  static jump = false;
  /** The next setup without a type is the tutorial's battle, not one of the editor. */
  static guide = false;
  /** The type of the battle that the player left early: its rewards are dropped. */
  static escape: number | undefined;
  static resultResp: RewardsReply | undefined;
  static lastReqBattleTime = 0;
  static maxAssist = 0;
  /** A battle has ended before the server's rewards for it have come. */
  private static waitsForResult = false;
  /** Of the battle on the screen, until the server's answer has come. */
  private static report: Report | undefined;
  private static readonly resultHooks = new Map<number, (reply: RewardsReply) => void>();

  /** Each mode says who takes the rewards of its battles. */
  static onResult(types: number | number[], hook: (reply: RewardsReply) => void): void {
    for (const type of [types].flat()) CampaginLogic.resultHooks.set(type, hook);
  }

  /** At start-up. */
  static init(screen: BattleScreen): void {
    CampaginLogic.screen = screen;
    BattleLog.clock = () => TimeUtil.curTimeStamp;
    BattleLog.output = (line, isError) => (isError ? console.error(line) : console.debug(line));
    GameEventManager.on(GameEventType.REQUEST_FAILED, CampaginLogic, CampaginLogic.requestFailed);
  }

  static clearData(): void {
    CampaginLogic.jump = false;
    CampaginLogic.guide = false;
    CampaginLogic.escape = undefined;
    CampaginLogic.resultResp = undefined;
    CampaginLogic.waitsForResult = false;
    CampaginLogic.report = undefined;
    for (const shown of [showRewards, tellCutOff])
      GameEventManager.off(GameEventType.SCENE_CHANGE_COMPLETE, CampaginLogic, shown);
    CampaginLogic.lastReqBattleTime = 0;
    CampaginLogic.maxAssist = 0;
  }

  // Asking for a battle.

  /** False when the last request has only just gone out. */
  static reqBattleInfo(type: number, instId: number, params?: string, jump = false): boolean {
    if (GameConfig.debugMsg === 3 && hostPage.testBat10) {
      // A developer's page fights these itself.
      ManageBasis.PlayerLogic.sendPlayerComRwdSign('testBat10', JSON.stringify({ type, bfid: instId, params }));
      return true;
    }
    const now = TimeUtil.curTimeStamp;
    if (!jump && now - CampaginLogic.lastReqBattleTime < CampaginLogic.BattleIntervalTime) return false;
    CampaginLogic.lastReqBattleTime = now;
    CampaginLogic.jump = jump;
    CampaginLogic.forgetResult(type);
    CampaginLogic.screen.starWait(
      jump ? API.ProtoCampaign_CampaignBattleCallBackReq : API.ProtoCampaign_CampaignBatValidReq,
    );
    Requests.send(API.ProtoCampaign_CampaignBatValidReq, { type, instId, params }, { once: instId });
    return true;
  }

  /** The tutorial's battle, or one of the battle editor. */
  static instBattleReq(instAtkId: number, instDefId: number, guide: boolean): void {
    CampaginLogic.jump = false;
    CampaginLogic.guide = guide;
    Requests.send(API.ProtoCampaign_CampaignInstBattleReq, { instAtkId, instDefId });
  }

  /** The setup comes by itself. */
  static recvInstBattle(): void {}

  static viewCommendReq(type: number, instId: number): void {
    CampaginLogic.jump = false;
    Requests.send(API.ProtoCampaign_CampaignViewCommendReq, { instId, type });
  }

  static reqViewReport(reportId: string | number): void {
    CampaginLogic.jump = false;
    Requests.send(API.ProtoCampaign_CampaignViewReportReq, { reportId: String(reportId) });
  }

  // Starting it.

  static recvBattleInfo(message: SetupMessage): void {
    CampaginLogic.screen.stopWait(API.ProtoCampaign_CampaignBatValidReq);
    const setup = battleSetup(message);
    if (setup.type === 0 && !CampaginLogic.guide) {
      CampaginLogic.screen.editBattle(setup);
      return;
    }
    CampaginLogic.beiginBattle(setup, CampaginLogic.guide);
    CampaginLogic.guide = false;
  }

  /** A recorded battle is always watched, whatever its type. */
  static recvViewReport(message: SetupMessage): void {
    CampaginLogic.beginBattle(battleSetup(message), PlayType.WATCH);
  }

  static beiginBattle(setup: BattleSetup, guide = false): void {
    const { type } = setup;
    if (type === BattleType.COMBAT_TYPE_TOWER) return;
    if (type === BattleType.COMBAT_TYPE_LINEUP || type === BattleType.COMBAT_TYPE_QIECUO) {
      CampaginLogic.screen.watchBattle(setup);
      CampaginLogic.beginBattle(setup, PlayType.WATCH);
    } else if (type === 0) CampaginLogic.beginBattle(setup, guide ? PlayType.TUTORIAL : PlayType.SANDBOX);
    else CampaginLogic.beginBattle(setup, PlayType.FIGHT);
  }

  static beginBattle(setup: BattleSetup, playType: PlayType): void {
    const battle = (CampaginLogic.battleData ??= new BattleData());
    CampaginLogic.report = undefined;
    // A server may have sent new tables since the last battle.
    BattleTemplate.initConfig();
    battle.options = CampaginLogic.screen.options();
    battle.data = setup;
    battle.playType = playType;
    CampaginLogic.screen.showScene(battle, () => CampaginLogic.changeBattleSceneSuccess(battle));
  }

  static changeBattleSceneSuccess(battle: BattleData): void {
    CampaginLogic.screen.scene()?.battleinit(battle);
  }

  // Its end.

  /** The server's own result of the battle that is being played or resolved. */
  static recvBattleResult(result: BattleResult): void {
    const battle = CampaginLogic.battleData;
    // Nobody plays another battle beside one that is resolved at once, so its result needs no name.
    if (!battle || (battle.mask !== result.mask && (result.mask || !CampaginLogic.jump))) return;
    if (!CampaginLogic.jump) {
      battle.quickResult = result.battleStr;
      return;
    }
    if (result.battleStr) battle.quickResult = result.battleStr;
    else {
      const controller = BattleProcessControler.createProcessCtrl();
      controller.init(battle, undefined, true);
      battle.quickResult = controller.jumpBattleToEnd();
    }
    BattleLogic.decodeResultStr(battle, battle.quickResult);
    CampaginLogic.reqBattleRewards(battle.type, battle.instId, battle.star, battle.quickResult);
  }

  static reqBattleRewards(type: number, instId: number, star: number, validStr: string, escape = false): void {
    if (!SETTLED_BY_SERVER.has(type)) {
      const report = { type, instId, star, validStr };
      CampaginLogic.escape = escape ? type : undefined;
      CampaginLogic.report = escape ? undefined : report;
      CampaginLogic.sendReport(report);
      return;
    }
    const reply = CampaginLogic.resultResp;
    CampaginLogic.forgetResult(type);
    if (reply) {
      CampaginLogic.recvBattleRewards(reply, true);
      // The scene goes before it can show them.
      if (escape) CampaginLogic.showOutside(reply);
    } else {
      // Whoever has left the battle does not wait for its end.
      CampaginLogic.waitsForResult = !escape;
    }
  }

  /** A line that is cut tells it as soon as it is mended. */
  private static sendReport(report: Report): void {
    if (!ManageBasis.GameSocket.canSend()) return;
    const guide = currentGuideStep();
    Requests.send(API.ProtoCampaign_CampaignBattleCallBackReq, report, { once: report.instId, guide });
  }

  /**
   * The line was cut and is mended. Whoever has fought to the end stays for his result and its cards: false. Else the battle has broken
   * off, and he finds outside what the server had decided already.
   */
  static leaveCutBattle(): boolean {
    const { resultResp: unseen, battleData } = CampaginLogic;
    if (battleData?.state === BattleState.ENDED) {
      Requests.afterMissed(CampaginLogic.askForResult);
      return false;
    }
    CampaginLogic.resultResp = undefined;
    if (unseen) CampaginLogic.takeOutside(unseen);
    else if (battleData && CampaginLogic.losesByLeaving(battleData))
      GameEventManager.once(GameEventType.SCENE_CHANGE_COMPLETE, CampaginLogic, tellCutOff);
    return true;
  }

  /** What has not come by now was never sent. */
  private static askForResult(this: void): void {
    const { report, waitsForResult, screen } = CampaginLogic;
    if (report) CampaginLogic.sendReport(report);
    else if (waitsForResult) screen.scene()?.closeBattle();
  }

  private static takeOutside(reply: RewardsReply): void {
    CampaginLogic.resultHooks.get(reply.type)?.(reply);
    CampaginLogic.showOutside(reply);
  }

  /** At once, or where the player comes to from the battle. */
  private static showOutside({ dropStr }: RewardsReply): void {
    if (CampaginLogic.screen.scene())
      GameEventManager.once(GameEventType.SCENE_CHANGE_COMPLETE, CampaginLogic, showRewards, [dropStr]);
    else showRewards(dropStr);
  }

  /** Others are settled already, or nothing depends on them. */
  static losesByLeaving({ playType, type }: BattleData): boolean {
    return playType === PlayType.FIGHT && !SETTLED_BY_SERVER.has(type);
  }

  private static forgetResult(type: number): void {
    if (!SETTLED_BY_SERVER.has(type)) return;
    CampaginLogic.resultResp = undefined;
    CampaginLogic.waitsForResult = false;
  }

  /** `replayed`: the rewards came earlier and the battle is over now. */
  static recvBattleRewards(reply: RewardsReply, replayed = false): void {
    if (CampaginLogic.escape === reply.type) {
      CampaginLogic.escape = undefined;
      return;
    }
    if (CampaginLogic.report?.type === reply.type) CampaginLogic.report = undefined;
    const { screen, resultHooks } = CampaginLogic;
    const scene = screen.scene();
    if (scene) {
      scene.battleData.resultServer = reply;
      scene.battleData.rewardGet = true;
    }
    if (reply.type === BattleType.COMBAT_TYPE_TOWER) {
      resultHooks.get(reply.type)?.(reply);
      return;
    }
    if (SETTLED_BY_SERVER.has(reply.type) && !replayed && !CampaginLogic.waitsForResult) {
      CampaginLogic.resultResp = reply;
      return;
    }
    CampaginLogic.waitsForResult = false;
    resultHooks.get(reply.type)?.(reply);
    if (!scene) return;
    if (CampaginLogic.jump) screen.stopWait(API.ProtoCampaign_CampaignBattleCallBackReq);
    scene.battleEndServerResp(CampaginLogic.jump);
  }

  private static requestFailed(code: number, errno: number): void {
    if (code === API.ProtoCampaign_CampaignBattleCallBackReq) {
      // A lost one is told again when the line is mended, or its answer is.
      if (errno !== NO_ANSWER) CampaginLogic.reportRefused();
    } else if (code === API.ProtoCampaign_CampaignBatValidReq) {
      CampaginLogic.lastReqBattleTime = 0;
      CampaginLogic.screen.stopWait(CampaginLogic.jump ? API.ProtoCampaign_CampaignBattleCallBackReq : code);
    }
  }

  /** Without an answer there is no result to show, so the player is let out. */
  private static reportRefused(): void {
    CampaginLogic.report = undefined;
    if (CampaginLogic.escape !== undefined) {
      CampaginLogic.escape = undefined;
      return;
    }
    if (CampaginLogic.jump) CampaginLogic.screen.stopWait(API.ProtoCampaign_CampaignBattleCallBackReq);
    CampaginLogic.screen.scene()?.closeBattle();
  }
}

function tellCutOff(): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { state: 2, content: TemplateReader.getLanguageById(CUT_OFF_TEXT) });
}

import { ActivityDefineType } from '../../core/ActivityDefineType';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { Requests } from '../../core/Requests';
import { Setting } from '../../core/settings';
import { TimeUtil } from '../../core/TimeUtil';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { STATUS_RUNNING } from '../ActivityInfo';
import { ActivityLogic } from '../ActivityLogic';
import { getDataByDefineType } from '../heldActivities';
import { QA_PlayerInfo, QA_QuestInfo, QA_RankInfo, readRankLog } from './quizRecords';

const { API } = Proto;
/** Value of `type` in a reply with the short ranking. */
const SHORT_RANKING = 1;
/** Value of `type` when a player enters the arena. With other values, he leaves it. */
const ENTERED = 0;
/** Number of the table with the rewards for the ranks of the quiz. */
export const QUIZ_RANK_AWARDS = 24;

/**
 * The quiz: all players are in one arena, and each walks to the quadrant of the answer that he thinks is right.
 *
 * A player enters the arena when he opens the window (`sendQuestEnterReq`), and leaves it when he closes the window
 * (`quitQuest`). Meanwhile the server sends who enters, leaves and moves (`playerDts`), each question and its answer
 * (`questInfo`), and after each question the leaders (`simpleRankDt`). The whole ranking (`rankDt`) is requested when
 * the player opens it.
 */
export class ActivityQALogic {
  /** The players in the arena, by uid. */
  static playerDts: Record<number, QA_PlayerInfo> = {};
  /** The whole ranking, and the short one with the leaders. The best players come first. */
  static rankDt: QA_RankInfo[] = [];
  static simpleRankDt: QA_RankInfo[] = [];
  static myRank = 0;
  static myPoint = 0;
  /** The question that was asked last. */
  static questInfo: QA_QuestInfo | null = null;
  /** Whether the whole ranking must be requested again. */
  static rankChanged = true;

  static clearData(): void {
    ActivityQALogic.playerDts = {};
    ActivityQALogic.rankDt = [];
    ActivityQALogic.simpleRankDt = [];
    ActivityQALogic.myRank = 0;
    ActivityQALogic.myPoint = 0;
    ActivityQALogic.questInfo = null;
    ActivityQALogic.rankChanged = true;
  }

  // The arena and its questions

  static sendQuestEnterReq(): void {
    Requests.send(API.ProtoQuest_QuestEnterReq);
  }

  static recvEnterResp({ players }: Reply<'ProtoQuest_QuestEnterReq'>): void {
    for (const player of players) ActivityQALogic.playerDts[num(player.playerUid)] ??= new QA_PlayerInfo().init(player);
    GameEventManager.event(GameEventType.QA_ENTERORMOVE);
  }

  /** Called when a player has entered or left the arena. The player's own hero stays until his window closes. */
  static recvQuestAddCharResp({ type, player }: Reply<'ProtoQuest_QuestAddCharReq'>): void {
    const uid = num(player?.playerUid ?? 0n);
    const isOwn = uid === CharData.playerUid;
    if (player && type === ENTERED) ActivityQALogic.playerDts[uid] ??= new QA_PlayerInfo().init(player);
    else if (!isOwn) delete ActivityQALogic.playerDts[uid];
    GameEventManager.event(GameEventType.QA_ENTERORMOVE);
  }

  static sendMoveAndAnserReq(answer: number, playerUid: number, pos: string): void {
    Requests.send(API.ProtoQuest_QuestMoveAndAnswerReq, { answer, playerUid, pos });
  }

  static recvQuestMoveAndAnswerResp({ moves }: Reply<'ProtoQuest_QuestMoveAndAnswerReq'>): void {
    for (const { playerUid, pos } of moves) ActivityQALogic.playerDts[num(playerUid)]?.moveTo(pos);
    GameEventManager.event(GameEventType.QA_ENTERORMOVE);
  }

  /** Called when a question is asked, and when its answer is shown. */
  static recvStateSysResp({ questInfo }: Reply<'ProtoQuest_QuestStateSysReq'>): void {
    if (!questInfo) return;
    (ActivityQALogic.questInfo ??= new QA_QuestInfo()).init(questInfo);
    GameEventManager.event(GameEventType.QA_QUEST_UPDATE);
  }

  /** Whether questions are being asked now. */
  static get isAnswering(): boolean {
    const quiz = getDataByDefineType(ActivityDefineType.QA);
    if (quiz?.status !== STATUS_RUNNING) return false;
    const secondsPerQuestion = numberSetting(Setting.QUIZ_ANSWER_TIME) + numberSetting(Setting.QUIZ_PAUSE);
    return TimeUtil.curStimeStamp < quiz.startTime + numberSetting(Setting.QUIZ_QUESTIONS) * secondsPerQuestion;
  }

  /** Keeps the question for a player who comes back, because not every server sends it again. */
  static quitQuest(): void {
    const { questInfo } = ActivityQALogic;
    ActivityQALogic.clearData();
    ActivityQALogic.questInfo = questInfo;
    ActivityQALogic.sendQuestQuitReq();
  }

  static sendQuestQuitReq(): void {
    Requests.send(API.ProtoQuest_QuestQuitReq);
  }

  static recvQuestQuitResp(): void {}

  // The ranking

  /** Requests the whole ranking, unless it is known. */
  static sendQuestRankReq(): void {
    if (ActivityQALogic.rankChanged) Requests.send(API.ProtoQuest_QuestRankReq, {}, { once: true });
    else GameEventManager.event(GameEventType.QA_CRANK_UPDATE);
  }

  /** Stores the whole ranking, or the short one with the leaders, which the server sends after each question. */
  static recvRankResp({ ranks, rank, point, type }: Reply<'ProtoQuest_QuestRankReq'>): void {
    const isShort = type === SHORT_RANKING;
    const ranking = ranks.map((entry) => new QA_RankInfo().init(entry));
    if (isShort) ActivityQALogic.simpleRankDt = ranking;
    else ActivityQALogic.rankDt = ranking;
    const isWholeRankingOutdated = isShort;
    ActivityQALogic.rankChanged = isWholeRankingOutdated;
    ActivityQALogic.myRank = rank;
    ActivityQALogic.myPoint = point;
    GameEventManager.event(isShort ? GameEventType.QA_SRANK_UPDATE : GameEventType.QA_CRANK_UPDATE);
  }

  /** Shows the final ranking of a quiz that has ended. */
  static refRankLog(planId: number): void {
    ActivityQALogic.rankDt = readRankLog(ActivityLogic.rankLog.get(planId) ?? '');
    ActivityQALogic.rankChanged = true;
  }
}

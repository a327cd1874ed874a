import { ActivityDefineType } from '../../core/ActivityDefineType';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import type { CommonRanking } from '../../ui/widgets/CommonRanking';
import { CommonRankingItem } from '../../ui/widgets/CommonRankingItem';
import { STATUS_RUNNING } from '../ActivityInfo';
import { ActivityLogic } from '../ActivityLogic';
import { getDataByDefineType } from '../heldActivities';
import { QA_PlayerInfo, QA_QuestInfo, QA_RankInfo, readRankLog } from './quizRecords';

const { API } = Proto;
const SHORT_RANKING = 1;
const ENTERED = 0;
export const QUIZ_RANK_AWARDS = 24;
const QUIZ_RANKING = 6;
const TITLES = [105113, 105213, 105140, 105637] as const;

const ENDED_TEXT: TextId = 108383;
const LEADS_TEXT: TextId = 108381;
const NOBODY_YET_TEXT: TextId = 108382;

/** The quiz: all players are in one arena, and each walks to the quadrant of the answer that he thinks is right. */
export class ActivityQALogic {
  static playerDts: Record<number, QA_PlayerInfo> = {};
  /** The whole ranking, and the short one with the leaders. The best players come first. */
  static rankDt: QA_RankInfo[] = [];
  static simpleRankDt: QA_RankInfo[] = [];
  static myRank = 0;
  static myPoint = 0;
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

  static sendQuestEnterReq(): void {
    Requests.send(API.ProtoQuest_QuestEnterReq);
  }

  static recvEnterResp({ players }: Reply<'ProtoQuest_QuestEnterReq'>): void {
    for (const player of players) ActivityQALogic.playerDts[num(player.playerUid)] ??= new QA_PlayerInfo().init(player);
    GameEventManager.event(GameEventType.QA_ENTERORMOVE);
  }

  static sendMoveAndAnserReq(answer: number, playerUid: number, pos: string): void {
    Requests.send(API.ProtoQuest_QuestMoveAndAnswerReq, { answer, playerUid, pos });
  }

  static recvQuestMoveAndAnswerResp({ moves }: Reply<'ProtoQuest_QuestMoveAndAnswerReq'>): void {
    for (const { playerUid, pos } of moves) ActivityQALogic.playerDts[num(playerUid)]?.moveTo(pos);
    GameEventManager.event(GameEventType.QA_ENTERORMOVE);
  }

  static recvQuestAddCharResp({ type, player }: Reply<'ProtoQuest_QuestAddCharReq'>): void {
    const uid = num(player?.playerUid ?? 0n);
    if (player && type === ENTERED) ActivityQALogic.playerDts[uid] ??= new QA_PlayerInfo().init(player);
    else if (uid !== CharData.playerUid) delete ActivityQALogic.playerDts[uid];
    GameEventManager.event(GameEventType.QA_ENTERORMOVE);
  }

  static recvStateSysResp({ questInfo }: Reply<'ProtoQuest_QuestStateSysReq'>): void {
    if (!questInfo) return;
    (ActivityQALogic.questInfo ??= new QA_QuestInfo()).init(questInfo);
    GameEventManager.event(GameEventType.QA_QUEST_UPDATE);
  }

  static sendQuestRankReq(): void {
    if (ActivityQALogic.rankChanged) Requests.send(API.ProtoQuest_QuestRankReq, {}, { once: true });
    else GameEventManager.event(GameEventType.QA_CRANK_UPDATE);
  }

  static recvRankResp({ ranks, rank, point, type }: Reply<'ProtoQuest_QuestRankReq'>): void {
    const isShort = type === SHORT_RANKING;
    Object.assign(ActivityQALogic, {
      myRank: rank,
      myPoint: point,
      [isShort ? 'simpleRankDt' : 'rankDt']: ranks.map((entry) => new QA_RankInfo().init(entry)),
      rankChanged: isShort,
    });
    GameEventManager.event(isShort ? GameEventType.QA_SRANK_UPDATE : GameEventType.QA_CRANK_UPDATE);
  }

  static sendQuestQuitReq(): void {
    Requests.send(API.ProtoQuest_QuestQuitReq);
  }

  static recvQuestQuitResp(): void {}

  /** Keeps the question for a player who comes back, because not every server sends it again. */
  static quitQuest(): void {
    const { questInfo } = ActivityQALogic;
    ActivityQALogic.clearData();
    ActivityQALogic.questInfo = questInfo;
    ActivityQALogic.sendQuestQuitReq();
  }

  /** Shows the final ranking of a quiz that has ended. */
  static refRankLog(planId: number): void {
    ActivityQALogic.rankDt = readRankLog(ActivityLogic.rankLog.get(planId) ?? '');
    ActivityQALogic.rankChanged = true;
  }

  static get isAnswering(): boolean {
    const quiz = getDataByDefineType(ActivityDefineType.QA);
    if (quiz?.status !== STATUS_RUNNING) return false;
    const round = numberSetting(Setting.QUIZ_ANSWER_TIME) + numberSetting(Setting.QUIZ_PAUSE);
    return TimeUtil.curStimeStamp < quiz.startTime + numberSetting(Setting.QUIZ_QUESTIONS) * round;
  }

  /** Text that names the leader, or says that the quiz is over. */
  static tipOf(isOver: boolean): string {
    const [first] = ActivityQALogic.rankDt;
    if (isOver) return TemplateReader.getLanguageById(ENDED_TEXT);
    return TemplateReader.getLanguageById2(first ? LEADS_TEXT : NOBODY_YET_TEXT, first?.name ?? '');
  }

  /**
   * Opens the ranking. With `textState` 1, the window also names the leader or, with `isOver`, says that the quiz is
   * over.
   */
  static doOpenRank(textState: number, isOver = false): void {
    const { rankDt } = ActivityQALogic;
    const places = Math.max(numberSetting(Setting.QUIZ_PLACES), rankDt.length);
    const aryItem = Array.from({ length: places }, (_, at) => {
      const entry = rankDt[at];
      const award = TemplateReader.getRankAward(QUIZ_RANK_AWARDS, at + 1);
      const flag = entry && LegionData.getLegionSimpleInfo(entry.factionId)?.strIconName;
      return Object.assign(new CommonRankingItem(), {
        aryParam: entry
          ? [
              `${entry.name},${flag ?? ''},${entry.defId}:0`,
              TemplateReader.getLanguageById2(Text.PLAIN_POINTS, entry.point),
              award,
            ]
          : ['', '', award],
        additionaParam: entry && { playerUID: entry.playerUid },
      });
    });
    const fields = {
      nType: QUIZ_RANKING,
      aryTitle: TITLES.map((title) => TemplateReader.getLanguageById(title)),
      aryItem,
      nOwnRank: rankDt.findIndex(({ playerUid }) => playerUid === CharData.playerUid) + 1,
    };
    openPanel(
      PanelManageIdx.COMMON_RANKING,
      fields,
      Callback.of(null, (panel: CommonRanking) => {
        panel.view.setPage('c_text', textState);
        if (textState) panel.view.getChild('text_tips').text = ActivityQALogic.tipOf(isOver);
      }),
    );
  }
}

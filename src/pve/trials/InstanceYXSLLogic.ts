/*
 * Keeps the player's progress in the hero trials and exchanges it with the server. Progress
 * arrives in `recvYXSLInfo`, which stores it and then tells the windows; victories and claimed
 * chests end by requesting it again. `fight` notes in the shared `data` whether the stage is new,
 * and the main window reads and resets that note to decide whether to move on to the next stage.
 */
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { Proto, type Reply } from '../../proto/Proto';
import { showRewards } from '../../ui/widgets/showRewards';
import { setUpFight } from '../instanceFight';
import { ModeState } from '../ModeState';
import { chapterOf } from './trialRules';
import { YXSLLogicData } from './YXSLLogicData';

const { API } = Proto;

/** The hero trials: chapters of five stages (battles) with three stars each, and chests for the stars of a chapter. */
export class InstanceYXSLLogic {
  /**
   * `clearData` replaces this object, so code that keeps a reference would go on reading the old
   * progress.
   */
  static data = new YXSLLogicData();

  private static readonly state = new ModeState({
    functionId: FunctionManageIdx.INSTANCE_HERO_CHAPTER,
    daily: true,
    request: () => Requests.send(API.ProtoCampaign_CampaignGetHeroTrialsInfoReq),
  });

  static receiveLogin(): void {
    InstanceYXSLLogic.state.receiveLogin();
  }

  static clearData(): void {
    InstanceYXSLLogic.state.clearData();
    InstanceYXSLLogic.data = new YXSLLogicData();
  }

  static sendGetYXSLInfo(): void {
    InstanceYXSLLogic.state.request();
  }

  static recvYXSLInfo(reply: Reply<'ProtoCampaign_CampaignGetHeroTrialsInfoReq'>): void {
    // Stored before the event is sent, because the window's listener reads `data` and not the
    // reply.
    InstanceYXSLLogic.data.init(reply);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignGetHeroTrialsInfoReq, reply);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  /** Stores the stars of a victory. Chests that the new stars unlock are claimed at once. */
  static recvArenaBattle({ instId: stage, star: stars }: Reply<'ProtoCampaign_CampaignBattleCallBackReq'>): void {
    // Without stars nothing is stored or requested, and `isNewLevel` stays as `onStart` set it.
    if (!stars) return;
    const { data } = InstanceYXSLLogic;
    const trials = data.getTrialsInfo();
    const record = (trials[stage] ??= { id: stage, star: 0 });
    // A worse repeat keeps the best result: 3 stars followed by 1 stay 3. A first victory starts
    // from 0.
    record.star = Math.max(record.star, stars);
    const chapter = TemplateReader.getTemplateById(TemplateReader.FB_HEROCHAPTER, chapterOf(stage));
    // Has to follow the update of the stars, so that chests reached by this victory are among the
    // waiting ones.
    if (chapter)
      for (const box of data.waitingBoxes(chapter))
        InstanceYXSLLogic.sendHeroTrialsReward({ chapterId: chapter.id, star: box.stars });
    InstanceYXSLLogic.sendGetYXSLInfo();
  }

  /** Opens the team window for a stage (battle). Remembers whether it is new, to show the next one after a victory. */
  static fight(stage: number): void {
    const row = TemplateReader.getTemplateById(TemplateReader.FB_HEROCINST, stage);
    if (!row) return;
    const { data } = InstanceYXSLLogic;
    setUpFight({
      type: BattleType.COMBAT_TYPE_FB_YXSL,
      instId: stage,
      power: row.power_show,
      ban: row.ban,
      banTip: row.bantxt,
      // Noted at the start, because `recvArenaBattle` adds a record for the stage on victory and
      // it would no longer look new.
      onStart() {
        const wasNeverWon = !data.getTrialsInfo()[stage];
        data.isNewLevel = wasNeverWon;
        data.curLevel = stage;
      },
    });
  }

  static onClickChallengeMore(): void {
    InstanceYXSLLogic.fight(InstanceYXSLLogic.data.nextLevel);
  }

  static sendHeroTrialsMopup(request: { instId: number }): void {
    Requests.send(API.ProtoCampaign_CampaignHeroTrialsMopupReq, request, { once: true });
  }

  static recvHeroTrialsMopup({ dropStr }: Reply<'ProtoCampaign_CampaignHeroTrialsMopupReq'>): void {
    showRewards(dropStr);
  }

  static sendHeroTrialsReward(request: { chapterId: number; star: number }): void {
    // The key combines chapter and stars, so chests of the same chapter differ: chapter 2 gives
    // "2_5" for 5 stars and "2_10" for 10.
    Requests.send(API.ProtoCampaign_CampaignAcceptHeroTrialsRewardReq, request, {
      once: `${request.chapterId}_${request.star}`,
      context: request.star,
    });
  }

  static recvHeroTrialsReward({ dropStr }: Reply<'ProtoCampaign_CampaignAcceptHeroTrialsRewardReq'>): void {
    openPanel(PanelManageIdx.COMMON_BOXANIMATION, { item: dropStr, num: Number(Requests.answered) });
    // The new progress reaches the open window and the red dots through `recvYXSLInfo`.
    InstanceYXSLLogic.sendGetYXSLInfo();
  }
}

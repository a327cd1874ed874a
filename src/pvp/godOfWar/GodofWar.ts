import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { explain } from '../../core/explain';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { MessageBoxID } from '../../core/MessageBoxID';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { CommonBattleTeamData } from '../../hero/teams/CommonBattleTeamData';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { VipData } from '../../shop/vip/VipData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { copyTeams } from '../copyTeams';
import { GodOfWarData } from './GodOfWarData';
import { MissionState } from './godOfWarMissions';
import { GodOfWarLogic } from './GodOfWarLogic';
import { GodOfWarRank } from './GodOfWarRank';
import { SettlementStyle } from './GodOfWarSettlementData';
import { showGrade } from './gradePictures';
import { buyMatches } from './buyMatches';

const { API } = Proto;
const { COMBAT_TYPE_GODOFWAR: BATTLE_TYPE } = BattleType;
const HELP_TEXT = 9900157;
const ENDS_IN_TEXT = 912088;
const MANY_MATCHES_TEXT = 106154;

/**
 * Main window of the God of War contest: score, grade, ranking, and the button that finds an opponent. `onInfo` draws
 * the window when the server has sent the player's results. A match begins with `fight`, which checks his matches left,
 * the season and his teams in this order. The server then finds an opponent, and `openMatch` shows him.
 */
export class GodofWar extends QF_Dialog<'Arena/GodRank'> {
  private readonly ranking: GodOfWarRank;
  /** The server has not replied since the window opened. */
  private isFirstReply = false;

  constructor() {
    super('Arena/GodRank');
    const { view } = this;
    this.ranking = new GodOfWarRank(view.getChild('com_rank'));
    view.getChild('btn_pair').onClick(this, () => this.fight());
    view.getChild('btn_add').onClick(this, buyMatches);
    view.getChild('btn_arrangment').onClick(this, () => this.setTeams(GodOfWarData.inst.MapHero));
    view.getChild('btn_rewards').onClick(this, () => openPanel(P.GODOFWAR_REWARDS));
    view.getChild('btn_report').onClick(this, () => GodOfWarLogic.sendClashGetClashReportInfoReq());
    view.getChild('btn_shop').onClick(this, () => openPanel(P.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_GODOFWAR }));
    view.getChild('lod_icon').onClick(this, () => openPanel(P.GODOFWAR_GRADESPREVIEW));
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  /** Shows what the client knows of the contest, and requests the rest. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.isFirstReply = true;
    GameEventManager.onMsg(API.ProtoClash_ClashGetBaseInfoReq, this, this.onInfo, []);
    GameEventManager.onMsg(API.ProtoClash_ClashGetRewardReq, this, this.showHints, []);
    GameEventManager.onMsg(API.ProtoClash_ClashMatchPlayerReq, this, this.openMatch, []);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.tick);
    GameEventManager.on(GameEventType.GUIDE_OVER, this, this.showHints);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.showAttempts);
    this.enableTeamButtons();
    GodOfWarLogic.sendGetGodOfWarInfo();
    if (GodOfWarData.inst.datainit) this.update();
    return true;
  }

  override onHide(): void {
    super.onHide();
    GodOfWarLogic.sendClashLeaveInterfaceReq();
  }

  /** Enables the team and match buttons once the server has sent the player's teams. */
  private enableTeamButtons(): void {
    for (const name of ['btn_arrangment', 'btn_pair'] as const)
      this.view.getChild(name).touchable = GodOfWarData.inst.datainit;
  }

  /**
   * The server has sent the player's results. When he has just opened the window, also shows how his score has changed
   * since his last visit: others may have fought against him.
   */
  private onInfo(): void {
    const { selfScore: score, integralChange: lastSeenScore } = GodOfWarData.inst;
    this.update();
    if (this.isFirstReply && score !== lastSeenScore)
      openPanel(P.GODOFWAR_SETTLEMENT, {
        style: SettlementStyle.SCORE_CHANGE,
        scoreOld: lastSeenScore,
        changeValue: score - lastSeenScore,
      });
    this.isFirstReply = false;
  }

  /** Shows the season, the player's score and grade, and the ranking. */
  private update(): void {
    const { view } = this;
    const { season, selfScore } = GodOfWarData.inst;
    this.enableTeamButtons();
    this.ranking.onDisplay();
    const hasTwoDigits = season >= 10;
    view.setPage('c_style', hasTwoDigits);
    view.getChild('text_season').text = String(season);
    view.getChild('text_integral').text = TemplateReader.getLanguageById2(Text.GRADE_POINTS, selfScore);
    showGrade(view);
    this.tick();
    this.showHints();
    this.showAttempts();
  }

  /** Counts down to the end of the season. Called every second. */
  private tick(): void {
    const countdown = this.view.getChild('text_time');
    const { endTime } = GodOfWarData.inst;
    countdown.visible = endTime !== undefined && GodOfWarData.isStart();
    if (!countdown.visible) return;
    const timeLeft = ComFunConfig.frameTime(Math.ceil(endTime! - CharData.time));
    countdown.text = TemplateReader.getLanguageById2(ENDS_IN_TEXT, timeLeft);
  }

  /** Shows how many matches the player can still fight today. */
  private showAttempts(): void {
    const attemptsLeft = VipData.getSurplusValue(BATTLE_TYPE);
    const freeAttempts = VipData.getFreeValue(BATTLE_TYPE);
    this.view.getChild('text_times').text = TemplateReader.getLanguageById2(
      Text.COUNT_OF_MOST,
      attemptsLeft,
      freeAttempts,
    );
  }

  /**
   * Shows a red dot if the player can claim a reward, or has not looked at his open missions since the login. Marks the
   * match button while daily missions are not completed.
   */
  private showHints(): void {
    if (SysGameConfig.GUIDE_ONGOING) return;
    const { aryRedRewards, loginRedP: hasNotLooked, aryMission_Day, aryMission_Grades } = GodOfWarData.inst;
    const isRunning = GodOfWarData.isStart();
    const hasReward = aryRedRewards.length > 0;
    const hasMissions = [...aryMission_Day, ...aryMission_Grades].some(({ state }) => state !== MissionState.TAKEN);
    const hasUnseenMissions = isRunning && hasMissions && hasNotLooked;
    this.view.getChild('btn_rewards').showRedPoint(hasReward || hasUnseenMissions);
    const hasDailyMission = aryMission_Day.some(({ state }) => state === MissionState.OPEN);
    this.view.getChild('btn_pair').setPage('c_ani', isRunning && hasDailyMission);
  }

  /** Opens the window in which the player sets up his three teams. */
  private setTeams(teams: Record<number, { heros: number[] }>): void {
    openPanel(P.COMMON_BATTLE_TEAM, { mapHero: copyTeams(teams), BatleType: BATTLE_TYPE });
  }

  /**
   * Asks the server for an opponent, if the player has a match left today and three complete teams. After many matches
   * in a day he must confirm each further one.
   */
  private fight({ isConfirmed = false } = {}): void {
    const { inst } = GodOfWarData;
    if (VipData.getSurplusValue(BATTLE_TYPE) <= 0) {
      buyMatches();
      return;
    }

    const hasFoughtMany = inst.challengeTimes >= numberSetting(Setting.MANY_MATCHES);
    if (hasFoughtMany && !isConfirmed) {
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.HIDEABLE_QUESTION,
        popupID: MessageBoxID.GODOFWAR_50_MATCH,
        content: TemplateReader.getLanguageById(MANY_MATCHES_TEXT),
        okHandler: Callback.of(this, this.fight, [{ isConfirmed: true }]),
      });
      return;
    }

    if (!GodOfWarData.isStart()) {
      prompt(Text.SEASON_HAS_ENDED);
      return;
    }

    // The match works with a copy of the player's teams, in which he can still change them.
    CommonBattleTeamData.inst.tem_MapHero = copyTeams(inst.MapHero);
    const showsMessage = false;
    const areTeamsComplete = inst.checkTeamNum(showsMessage);
    if (areTeamsComplete) GodOfWarLogic.sendClashMatchPlayerReq();
    else this.setTeams({});
  }

  /** The server has found an opponent. The search for him is shown only once for each opponent. */
  private openMatch(): void {
    openPanel(GodOfWarData.inst.enemyInfo?.showAnimation ? P.GODOFWAR_MATCHING : P.GODOFWAR_MATCHEND);
  }
}

/*
 * Runs the contest's main window on the state in `GodOfWarData.inst`, which the server's replies
 * refresh. On display it first registers its listeners, then requests the contest info, and
 * meanwhile draws what an earlier reply has left. Each info reply passes through `onInfo` to
 * `update`, which redraws the score, ranking, timer, hints and attempts; timer and game events
 * redraw single parts. The match button goes through the checks in `fight` before a request is
 * sent, and the reply to it opens the next window through `openMatch`. Hiding the window tells the
 * server that the player has left.
 */
import { explain } from '../core/explain';
import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { MessageBoxID } from '../core/MessageBoxID';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { CommonBattleTeamData } from '../hero/teams/CommonBattleTeamData';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { VipData } from '../shop/VipData';
import { VipLogic } from '../shop/VipLogic';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { GodOfWarData, MissionState } from './GodOfWarData';
import { GodOfWarLogic } from './GodOfWarLogic';
import { GodOfWarRank } from './GodOfWarRank';
import { showGrade } from './gradePictures';
import { SettlementStyle } from './GodOfWarSettlementData';
import { MessageBoxKind } from '../core/MessageBoxKind';

const { API } = Proto;
const { COMBAT_TYPE_GODOFWAR: BATTLE_TYPE } = BattleType;
const HELP_TEXT = 9900157;
const ENDS_IN_TEXT = 912088;
const MANY_MATCHES_TEXT = 106154;
const BUY_QUESTION_TEXT = 1106015;
const NONE_LEFT_TEXT = 1106016;
const ATTEMPT_PURCHASES = 31;

/** Main window of the God of War contest: score, grade, ranking, and the button that finds an opponent. */
export class GodofWar extends QF_Dialog<'Arena/GodRank'> {
  private readonly ranking: GodOfWarRank;
  /**
   * True from the moment the window is displayed until the first info reply, so that the score
   * change is announced at most once per visit.
   */
  private isFirstReply = false;

  constructor() {
    super('Arena/GodRank');
    const { view } = this;
    this.ranking = new GodOfWarRank(view.getChild('com_rank'));
    // False means that the player has not yet agreed to go beyond the usual number of matches.
    view.getChild('btn_pair').onClick(this, () => this.fight(false));
    view.getChild('btn_add').onClick(this, this.buyAttempts);
    view.getChild('btn_arrangment').onClick(this, () => this.setTeams(GodOfWarData.inst.MapHero));
    view.getChild('btn_rewards').onClick(this, () => openPanel(P.GODOFWAR_REWARDS));
    view.getChild('btn_report').onClick(this, () => GodOfWarLogic.sendClashGetClashReportInfoReq());
    view.getChild('btn_shop').onClick(this, () => openPanel(P.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_GODOFWAR }));
    view.getChild('lod_icon').onClick(this, () => openPanel(P.GODOFWAR_GRADESPREVIEW));
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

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
    // Draws known data at once instead of waiting for the reply. It calls `update` and not
    // `onInfo`, so the first reply can still announce a score change.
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

  private onInfo(): void {
    const { selfScore, integralChange } = GodOfWarData.inst;
    this.update();
    // Despite its name, `integralChange` holds a score: the one the player last saw. If it is 1000
    // and `selfScore` is now 980, the window gets 1000 as the old score and -20 as the change.
    if (this.isFirstReply && selfScore !== integralChange)
      openPanel(P.GODOFWAR_SETTLEMENT, {
        style: SettlementStyle.SCORE_CHANGE,
        scoreOld: integralChange,
        changeValue: selfScore - integralChange,
      });
    this.isFirstReply = false;
  }

  private update(): void {
    const { view } = this;
    const { season, selfScore } = GodOfWarData.inst;
    // Repeated here because the buttons stay locked from `onDisplay` until a reply has set
    // `datainit`.
    this.enableTeamButtons();
    this.ranking.onDisplay();
    // Season 9 still uses page 0; season 10, the first with two digits, uses page 1.
    view.setPage('c_style', season < 10 ? 0 : 1);
    view.getChild('text_season').text = String(season);
    view.getChild('text_integral').text = TemplateReader.getLanguageById2(Text.GRADE_POINTS, selfScore);
    showGrade(view);
    this.tick();
    this.showHints();
    this.showAttempts();
  }

  private tick(): void {
    const time = this.view.getChild('text_time');
    const { endTime } = GodOfWarData.inst;
    // Both conditions matter: the text below relies on `endTime` being defined whenever the timer
    // is visible.
    time.visible = endTime !== undefined && GodOfWarData.isStart();
    // Both times are in seconds. Rounding up keeps a started second on show, so 59.2 seconds left
    // count as 60.
    if (time.visible)
      time.text = TemplateReader.getLanguageById2(
        ENDS_IN_TEXT,
        ComFunConfig.frameTime(Math.ceil(endTime! - CharData.time)),
      );
  }

  private showAttempts(): void {
    this.view.getChild('text_times').text = TemplateReader.getLanguageById2(
      Text.COUNT_OF_MOST,
      VipData.getSurplusValue(BATTLE_TYPE),
      VipData.getFreeValue(BATTLE_TYPE),
    );
  }

  /**
   * Shows the red dot for rewards. While daily missions are not completed, also plays an animation on the match button.
   */
  private showHints(): void {
    // Leaves the hints as they are during a guide. The `GUIDE_OVER` listener calls this method
    // again, so they catch up afterwards.
    if (SysGameConfig.GUIDE_ONGOING) return;
    const { aryRedRewards, loginRedP, aryMission_Day, aryMission_Grades } = GodOfWarData.inst;
    const isRunning = GodOfWarData.isStart();
    // This part of the red dot lasts until `GodOfWarRewards` is opened, which clears `loginRedP`.
    // A mission in any state but `TAKEN` is enough, while the season must be running.
    const hasUnseenMissions =
      loginRedP &&
      isRunning &&
      [...aryMission_Day, ...aryMission_Grades].some(({ state }) => state !== MissionState.TAKEN);
    this.view.getChild('btn_rewards').showRedPoint(aryRedRewards.length > 0 || hasUnseenMissions);
    // Only `OPEN` daily missions count; one whose reward is ready to be taken does not start the
    // animation.
    const hasOpenMission = isRunning && aryMission_Day.some(({ state }) => state === MissionState.OPEN);
    this.view.getChild('btn_pair').setPage('c_ani', hasOpenMission);
  }

  private setTeams(teams: Record<number, { heros: number[] }>): void {
    // Copies each `heros` array, so that edits made in the team window do not reach the teams
    // passed in. Other fields of a team are not handed on.
    const mapHero = Object.fromEntries(Object.entries(teams).map(([i, { heros }]) => [i, { heros: [...heros] }]));
    openPanel(P.COMMON_BATTLE_TEAM, { mapHero, BatleType: BATTLE_TYPE });
  }

  /**
   * Checks in turn the attempts left, the number of matches already fought, the season and the
   * teams; the first check that fails ends the call without a match request. The message box calls
   * this again with `isConfirmed` true, which skips only the question about many matches, so the
   * attempts are checked anew.
   */
  private fight(isConfirmed: boolean): void {
    const { inst } = GodOfWarData;
    if (VipData.getSurplusValue(BATTLE_TYPE) <= 0) {
      this.buyAttempts();
      return;
    }
    if (!isConfirmed && inst.challengeTimes >= numberSetting(Setting.MANY_MATCHES)) {
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.HIDEABLE_QUESTION,
        popupID: MessageBoxID.GODOFWAR_50_MATCH,
        content: TemplateReader.getLanguageById(MANY_MATCHES_TEXT),
        okHandler: Callback.of(this, this.fight, [true]),
      });
      return;
    }
    // Gives the shared battle data its own copy of the hero arrays, so that changing them there
    // leaves `MapHero` untouched.
    CommonBattleTeamData.inst.tem_MapHero = Object.fromEntries(
      Object.entries(inst.MapHero).map(([i, { heros }]) => [i, { heros: [...heros] }]),
    );
    if (!GodOfWarData.isStart()) prompt(Text.SEASON_HAS_ENDED);
    else if (inst.checkTeamNum(false)) GodOfWarLogic.sendClashMatchPlayerReq();
    else this.setTeams({});
  }

  private openMatch(): void {
    // Without `enemyInfo` the animation is skipped too, and the match end window opens.
    openPanel(GodOfWarData.inst.enemyInfo?.showAnimation ? P.GODOFWAR_MATCHING : P.GODOFWAR_MATCHEND);
  }

  private buyAttempts(): void {
    const bought = VipData.getBuyCount(BATTLE_TYPE);
    // The limit depends on the player's VIP level: with 5 purchases allowed and 2 made, 3 are
    // left.
    const purchasesLeft = VipData.getVipAnyTimes(ATTEMPT_PURCHASES) - bought;
    const askPlayer = (content: string, ok: (() => void) | null) =>
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        title: TemplateReader.getLanguageById(Text.NOTICE),
        about: () => VipData.getBuyCount(BATTLE_TYPE),
        content,
        okHandler: ok && Callback.of(null, ok),
      });
    const textOf = (text: TextId) => TemplateReader.getLanguageById(text);
    // Three outcomes: purchases are left and one is offered; none are left but a higher VIP level
    // allows more, so OK leads to the recharge window; or no level helps, and the box only
    // informs, with no handler for OK.
    if (purchasesLeft > 0) {
      // The price is looked up by the number of purchases already made, so it can differ from one
      // purchase to the next.
      const price = TemplateReader.getPurchaseCost(BATTLE_TYPE, bought);
      // One attempt is named in the question if the purchase table has no row for this battle
      // type.
      const gained = TemplateReader.getTemplateById(TemplateReader.PURCHASE, BATTLE_TYPE)?.time ?? 1;
      askPlayer(TemplateReader.getLanguageById2(BUY_QUESTION_TEXT, price, gained, purchasesLeft), () => {
        // The gold is checked when the player confirms, not when the question opens, and nothing
        // is sent if it falls short.
        if (!CharData.isShortOfGold(price)) VipLogic.sendCampaignTogetherBuyPurchase(BATTLE_TYPE);
      });
    } else if (VipData.getNextVipLv('buyGod', VipData.getVipAnyTimes(ATTEMPT_PURCHASES)) >= 0)
      askPlayer(textOf(Text.MORE_WITH_HIGHER_VIP), () => openPanel(P.RECHARGE_DLG));
    else askPlayer(textOf(NONE_LEFT_TEXT), null);
  }
}

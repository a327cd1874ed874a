import { CampaginLogic } from '../battle/CampaginLogic';
import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { benefitLines } from '../legion/jobBenefits';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import type { LegionJobInfosData } from '../legion/legionRecords';
import { Job, SeatKind } from '../legion/postRules';
import { CharData } from '../player/CharData';
import { OtherPlayerDataLogic } from './OtherPlayerDataLogic';
import { type PlayerInfosData, PostButton, ProfileFor, isAboutPost } from './PlayerInfosData';
import { MessageBoxKind } from '../core/MessageBoxKind';

const YOUR_POWER_TEXT = 601365;
const YOUR_CONTRIBUTION_TEXT = 601366;
const LEADER_GIVES_TEXT = 601418;
const POST_TOO_LOW_TEXT = 601464;
const ASK_REVOKE_TEXT = 601587;
const HELP_TEXT = 9900147;

/** A new post for a legion member. */
interface JobChange {
  uid: number;
  regimentJob: number;
  jobType: number;
  jobSite: number;
}

interface Window {
  view: UiOf<'Common/PlayersInfos'>;
  closeInterface(): void;
}

/**
 * Part of the window `PlayerInfos` about the shown player's post in the legion: the benefits of the post, and buttons
 * to challenge or impeach its holder, to give the post to another member, or to take it away. Posts have numbers: 1 is
 * the leader, and a higher number is a lower post. Depending on the legion's rules, the leader gives the posts, or
 * members fight for them.
 *
 * `display` is called when the window opens, `initChallengeUI` when the profile of the shown player has arrived.
 */
export class PlayerInfosSeat {
  private record!: PlayerInfosData;
  /**
   * Posts of the player and of the shown player when the window opened. Actions are refused if one of them has changed
   * since.
   */
  private myInfo: LegionJobInfosData | null = null;
  private m_playerLegionInfos: LegionJobInfosData | null = null;
  private playerOffice = 0;
  private m_hChangeHand: ((change: JobChange) => void) | null = null;

  constructor(private readonly window: Window) {
    const { view } = window;
    view.getChild('btn_change').onClick(this, this.onClickChallengeJob);
    view.getChild('btn_yaoqiu').onClick(this, this.onClickYaoqiu);
    view.getChild('btn_exc').onClick(this, this.excClick);
    view.getChild('btn_revoke').onClick(this, this.revokeClick);
    view.getChild('btn_tanhe').onClick(this, this.onClickTanhe);
  }

  private get other(): OtherPlayerDataLogic {
    return OtherPlayerDataLogic.inst;
  }

  private get isOwn(): boolean {
    return this.record.uid === CharData.playerUid;
  }

  /**
   * Called when the window opens: shows the button that challenges or impeaches the holder of a post. The leader
   * himself has one to hand over his post instead. `initChallengeUI` shows all else when the player's profile has
   * arrived.
   */
  display(record: PlayerInfosData): void {
    this.record = record;
    const isLeaderHimself = this.isOwn && LegionData.inst.ownJob === Job.LEADER;
    const canHandOver = isAboutPost(record.selectChange) && isLeaderHimself;
    this.window.view.setPage('power', canHandOver ? PostButton.HAND_OVER : PostButton.CHALLENGE_OR_IMPEACH);
    this.myInfo = LegionData.getLengionJobInfoByUid(CharData.playerUid);
    this.m_playerLegionInfos = LegionData.getLengionJobInfoByUid(record.uid);
    GameEventManager.on(GameEventType.LEGION_MEMBER, this, this.refreshOffice);
    // `showScore` needs the shown player's profile. `initChallengeUI` adds this listener again.
    GameEventManager.off(GameEventType.LEGION_UPDATE, this, this.showScore);
  }

  /** Sets the function that changes the shown player's post in the legion. Used by the list of members. */
  onClickChange(change: (change: JobChange) => void): void {
    this.m_hChangeHand = change;
  }

  /**
   * Called when the profile of the shown player has arrived. If the window was opened because of his post in the
   * legion, shows the post and what the player can do about it.
   */
  initChallengeUI(): void {
    const { selectChange: purpose } = this.record;
    if (!isAboutPost(purpose)) return;
    this.playerOffice = this.other.RegimentJob;
    this.showBenefits();
    this.showScore();
    GameEventManager.on(GameEventType.LEGION_UPDATE, this, this.showScore);
    const { view } = this.window;
    // A player cannot compare himself with himself, or challenge himself.
    view.getChild('txt_own').visible = view.getChild('btn_change').visible = !this.isOwn;

    if (purpose === ProfileFor.CONTEST) {
      view.setPage('power', this.isOwn ? PostButton.HIDDEN : PostButton.CHALLENGE_OR_IMPEACH);
      return;
    }
    // `display` has already shown the button with which the leader hands over his post.
    if (this.isHandingOver) return;
    const canImpeach = LegionData.inst.isImpeach();
    view.setPage('power', canImpeach ? PostButton.CHALLENGE_OR_IMPEACH : PostButton.HIDDEN);
    view.getChild('btn_exc').enabled = view.getChild('btn_revoke').enabled = !this.isOwn;
  }

  /** Shows the benefits of the shown player's post. */
  private showBenefits(): void {
    const post = TemplateReader.getTemplateById(TemplateReader.FACTION_JOB, this.playerOffice);
    const fame = TemplateReader.getTemplateById(TemplateReader.FACTION_FAME, this.other.RegimentFame);
    const benefits = post && fame ? benefitLines(post, fame) : [];
    const list = this.window.view.getChild('lis_des');
    list.itemRenderer = (index, item: UiOf<'Common/PlayersInfos.lis_des_item'>) => {
      const title = item.getChild('title');
      title.text = benefits[index];
      item.height = title.textHeight + 4;
    };
    list.numItems = benefits.length;
  }

  /**
   * Shows the player's power or contribution to the legion, whichever the post is given for: green if he surpasses the
   * holder of the post, otherwise red.
   */
  private showScore(): void {
    const label = this.isForPower ? YOUR_POWER_TEXT : YOUR_CONTRIBUTION_TEXT;
    const { ownScore, holdersScore } = this.scoresForPost();
    const { RGB_C_ZiSeManZuLvColor: green, RGB_C_JINGSHIHONGColor: red } = GameDataConfig;
    const colour = ownScore > holdersScore ? green : red;
    const ownText = TemplateReader.getLanguageById2(label, colour, ComFunConfig.frameValue2(ownScore));
    this.window.view.getChild('txt_own').text = ownText;

    // How much the shown player has contributed to the legion.
    const contribution = this.isOwn ? LegionData.inst.myOwnGongxian : this.other.FactionContribution;
    this.window.view.getChild('playerinfo0').text = ComFunConfig.frameValue2(contribution);
  }

  /** Some posts are for the strongest members, the others for those who have contributed most to the legion. */
  private get isForPower(): boolean {
    return this.record.selectJobType === SeatKind.POWER;
  }

  /** The power or contribution of the player and of the holder, whichever the post is given for. */
  private scoresForPost(): { ownScore: number; holdersScore: number } {
    const { other } = this;
    return this.isForPower
      ? { ownScore: CharData.getTotalPower(), holdersScore: other.playerPower }
      : { ownScore: LegionData.inst.myOwnGongxian, holdersScore: other.FactionContribution };
  }

  /** Shows the new post after the legion's members have changed. */
  private refreshOffice(): void {
    const member = LegionData.inst.m_aryMember.find(({ m_nUID }) => m_nUID === this.record.uid);
    if (!member) return;
    this.playerOffice = member.m_nJob;
    const { view } = this.window;
    view.getChild('com_changeOffice').getChild('playerinfo2').text =
      this.other.PlayerOfficeData[member.m_nJob - 1]?.name ?? '';
    this.showBenefits();
    // The shown player has no post any more, so there is none to reassign or withdraw.
    if (member.m_nJob === Job.MEMBER) view.getChild('btn_exc').enabled = view.getChild('btn_revoke').enabled = false;
  }

  /** Whether one of the two players has got another post since the window opened. */
  private get hasChanged(): boolean {
    return (
      LegionData.checkLengionJobInfoChange(CharData.playerUid, this.myInfo) ||
      LegionData.checkLengionJobInfoChange(this.record.uid, this.m_playerLegionInfos)
    );
  }

  private closeOutdated(): void {
    prompt(Text.POST_CHANGED);
    this.window.closeInterface();
  }

  // Challenging the holder of a post

  /** Why the player cannot fight for the shown player's post: a text and its parameters. Null if he can. */
  private challengeRefusal(): [text: TextId, ...params: string[]] | null {
    const { inst } = LegionData;
    const doesLeaderGivePosts = inst.m_nJobGetType === LegionData.LEGION_ZHIDU_JUNZHU;
    if (doesLeaderGivePosts) return [LEADER_GIVES_TEXT];
    const { playerOffice: wantedPost } = this;
    // Post 1 is the highest.
    const isLowerThanOwn = wantedPost > inst.ownJob;
    if (!wantedPost || isLowerThanOwn) return [POST_TOO_LOW_TEXT];
    const { ownScore, holdersScore } = this.scoresForPost();
    const isAhead = ownScore > holdersScore;
    if (!isAhead) return [this.isForPower ? Text.POWER_TOO_LOW : Text.CONTRIBUTION_TOO_LOW];
    const secondsToWait = inst.contestWait(this.record.selectJobNum);
    if (secondsToWait > 0) return [Text.NEXT_CONTEST, ComFunConfig.frameTime(secondsToWait)];
    return this.hasChanged ? [Text.POST_CHANGED] : null;
  }

  /** Lets the player choose his team for a fight for the shown player's post, or says why he cannot fight for it. */
  private onClickChallengeJob(): void {
    const refusal = this.challengeRefusal();
    if (refusal) {
      prompt(...refusal);
      return;
    }
    const runsOnce = false;
    openPanel(PanelManageIdx.HERO_TEAM_WND, {
      nFormationID: BattleType.COMBAT_TYPE_JOBCHALLENGE,
      aryHero: heroCandidates(),
      hCallback: Callback.of(this, this.jobChallengeCommit, [], runsOnce),
    });
  }

  /** Starts the fight for the post after the player has chosen his team, unless the posts have changed meanwhile. */
  private jobChallengeCommit(): void {
    const { uid, selectJobType, selectJobTitle, selectJobSite } = this.record;
    if (LegionData.inst.m_nJobGetType === LegionData.LEGION_ZHIDU_JUNZHU) prompt(LEADER_GIVES_TEXT);
    else if (this.hasChanged) prompt(Text.POST_CHANGED);
    else {
      const seat = [uid, selectJobType, selectJobTitle, selectJobSite].join('|');
      CampaginLogic.reqBattleInfo(BattleType.COMBAT_TYPE_JOBCHALLENGE, -1, seat);
      this.window.closeInterface();
    }
  }

  /** Explains the rules of challenges. */
  private onClickYaoqiu(): void {
    openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
      LgID: HELP_TEXT,
      button: this.window.view.getChild('btn_yaoqiu'),
    });
  }

  // Assigning and withdrawing posts

  private get mayChange(): boolean {
    return this.other.isShowChangeBtn() && this.playerOffice > LegionData.inst.ownJob;
  }

  /** Opens the list in which the player chooses the new holder of a post. */
  private choose(changeJob: number): void {
    const { uid: changeUid, selectJobType: changeJobType, selectJobSite: changeJobSite } = this.record;
    const chosenSeat =
      changeJob === Job.LEADER ? { changeJobType: 0, changeJobSite: 0 } : { changeJobType, changeJobSite };
    openPanel(PanelManageIdx.COMMON_MINISTER_FILTER, { changeJob, changeUid, ...chosenSeat });
  }

  /** Gives the shown player's post to somebody else. */
  private excClick(): void {
    if (!this.mayChange) prompt(Text.NOT_YOURS_TO_GIVE);
    else if (this.hasChanged) this.closeOutdated();
    else this.choose(this.playerOffice);
  }

  /** Asks whether to take the post away from the shown player. */
  private revokeClick(): void {
    if (!this.mayChange) prompt(Text.NOT_YOURS_TO_GIVE);
    else if (this.playerOffice === Job.MEMBER) this.closeOutdated();
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById2(ASK_REVOKE_TEXT, this.other.Name, this.other.Office),
        okHandler: Callback.of(this, this.sureToChange),
      });
  }

  private sureToChange(): void {
    if (this.hasChanged) {
      this.closeOutdated();
      return;
    }
    this.m_hChangeHand?.({ uid: this.record.uid, regimentJob: Job.MEMBER, jobType: 0, jobSite: 0 });
  }

  /** The leader, who views his own profile, chooses his successor. Other members start his impeachment. */
  private onClickTanhe(): void {
    if (this.isHandingOver) this.choose(Job.LEADER);
    else LegionLogic.sendImpeach();
  }

  private get isHandingOver(): boolean {
    return this.window.view.getController('power').selectedIndex === PostButton.HAND_OVER;
  }

  hide(): void {
    this.m_hChangeHand = null;
    GameEventManager.offAllCaller(this);
  }
}

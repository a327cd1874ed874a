import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { benefitLines } from '../legion/jobBenefits';
import { LegionData } from '../legion/LegionData';
import { Job } from '../legion/postRules';
import { OtherPlayerDataLogic } from './OtherPlayerDataLogic';
import { type PlayerInfosData, PostButton, ProfileFor, isAboutPost } from './PlayerInfosData';
import { PostAssignment } from './PostAssignment';
import { PostChallenge } from './PostChallenge';
import { ViewedPost, type ProfileWindow } from './ViewedPost';

const YOUR_POWER_TEXT = 601365;
const YOUR_CONTRIBUTION_TEXT = 601366;

/**
 * Part of the window `PlayerInfos` about the shown player's post in the legion: the benefits of the post, and buttons
 * to challenge or impeach its holder (`PostChallenge`), to give the post to another member, or to take it away
 * (`PostAssignment`).
 *
 * `display` is called when the window opens, `initChallengeUI` when the profile of the shown player has arrived.
 */
export class PlayerInfosSeat {
  private readonly post = new ViewedPost();
  private readonly assignment: PostAssignment;

  constructor(private readonly window: ProfileWindow) {
    // Handles the taps on its buttons by itself.
    new PostChallenge(window, this.post);
    this.assignment = new PostAssignment(window, this.post);
  }

  /**
   * Called when the window opens: shows the button that challenges or impeaches the holder of a post. The leader
   * himself has one to hand over his post instead. `initChallengeUI` shows all else when the player's profile has
   * arrived.
   */
  display(record: PlayerInfosData): void {
    this.post.open(record);
    this.window.view.setPage('power', this.post.canHandOver ? PostButton.HAND_OVER : PostButton.CHALLENGE_OR_IMPEACH);
    GameEventManager.on(GameEventType.LEGION_MEMBER, this, this.refreshOffice);
    // `showScore` needs the shown player's profile. `initChallengeUI` adds this listener again.
    GameEventManager.off(GameEventType.LEGION_UPDATE, this, this.showScore);
  }

  /** Sets the function that changes the shown player's post in the legion. Used by the list of members. */
  onClickChange(change: PostAssignment['m_hChangeHand']): void {
    this.assignment.m_hChangeHand = change;
  }

  /**
   * Called when the profile of the shown player has arrived. If the window was opened because of his post in the
   * legion, shows the post and what the player can do about it.
   */
  initChallengeUI(): void {
    const { isOwn, record, canHandOver } = this.post;
    const { selectChange: purpose } = record;
    if (!isAboutPost(purpose)) return;
    this.post.playerOffice = this.other.RegimentJob;
    this.showBenefits();
    this.showScore();
    GameEventManager.on(GameEventType.LEGION_UPDATE, this, this.showScore);
    const { view } = this.window;
    // A player cannot compare himself with himself, or challenge himself.
    view.getChild('txt_own').visible = view.getChild('btn_change').visible = !isOwn;

    if (purpose === ProfileFor.CONTEST) {
      view.setPage('power', isOwn ? PostButton.HIDDEN : PostButton.CHALLENGE_OR_IMPEACH);
      return;
    }
    // `display` has already shown the button with which the leader hands over his post.
    if (canHandOver) return;
    const canImpeach = LegionData.inst.isImpeach();
    view.setPage('power', canImpeach ? PostButton.CHALLENGE_OR_IMPEACH : PostButton.HIDDEN);
    view.getChild('btn_exc').enabled = view.getChild('btn_revoke').enabled = !isOwn;
  }

  /** Shows the benefits of the shown player's post. */
  private showBenefits(): void {
    const post = TemplateReader.getTemplateById(TemplateReader.FACTION_JOB, this.post.playerOffice);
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
    const { post } = this;
    const label = post.isForPower ? YOUR_POWER_TEXT : YOUR_CONTRIBUTION_TEXT;
    const { ownScore, holdersScore } = post.scores;
    const { RGB_C_ZiSeManZuLvColor: green, RGB_C_JINGSHIHONGColor: red } = GameDataConfig;
    const colour = ownScore > holdersScore ? green : red;
    const ownText = TemplateReader.getLanguageById2(label, colour, ComFunConfig.frameValue2(ownScore));
    this.window.view.getChild('txt_own').text = ownText;

    // How much the shown player has contributed to the legion.
    const contribution = post.isOwn ? LegionData.inst.myOwnGongxian : this.other.FactionContribution;
    this.window.view.getChild('playerinfo0').text = ComFunConfig.frameValue2(contribution);
  }

  /** Shows the new post after the legion's members have changed. */
  private refreshOffice(): void {
    const member = LegionData.inst.m_aryMember.find(({ m_nUID }) => m_nUID === this.post.record.uid);
    if (!member) return;
    this.post.playerOffice = member.m_nJob;
    const { view } = this.window;
    view.getChild('com_changeOffice').getChild('playerinfo2').text =
      this.other.PlayerOfficeData[member.m_nJob - 1]?.name ?? '';
    this.showBenefits();
    // The shown player has no post any more, so there is none to reassign or withdraw.
    if (member.m_nJob === Job.MEMBER) view.getChild('btn_exc').enabled = view.getChild('btn_revoke').enabled = false;
  }

  private get other(): OtherPlayerDataLogic {
    return OtherPlayerDataLogic.inst;
  }

  hide(): void {
    this.assignment.m_hChangeHand = null;
    GameEventManager.offAllCaller(this);
  }
}

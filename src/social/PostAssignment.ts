import { MessageBoxKind } from '../core/MessageBoxKind';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { Job } from '../legion/postRules';
import { OtherPlayerDataLogic } from './OtherPlayerDataLogic';
import type { ViewedPost, ProfileWindow } from './ViewedPost';

const ASK_REVOKE_TEXT = 601587;

/** A new post for a legion member. */
interface JobChange {
  uid: number;
  regimentJob: number;
  jobType: number;
  jobSite: number;
}

/**
 * Gives the shown player's post in the legion to another member, or takes it away. The leader can also hand over his
 * own post, and other members can impeach him.
 */
export class PostAssignment {
  /** Changes the shown player's post. Set by the window that has opened the profile. */
  m_hChangeHand: ((change: JobChange) => void) | null = null;

  constructor(
    private readonly window: ProfileWindow,
    private readonly post: ViewedPost,
  ) {
    const { view } = window;
    view.getChild('btn_exc').onClick(this, this.excClick);
    view.getChild('btn_revoke').onClick(this, this.revokeClick);
    view.getChild('btn_tanhe').onClick(this, this.onClickTanhe);
  }

  private get mayChange(): boolean {
    return OtherPlayerDataLogic.inst.isShowChangeBtn() && this.post.playerOffice > LegionData.inst.ownJob;
  }

  /** Gives the shown player's post to somebody else. */
  private excClick(): void {
    if (!this.mayChange) prompt(Text.NOT_YOURS_TO_GIVE);
    else if (this.post.hasChanged) this.closeOutdated();
    else this.chooseHolder(this.post.playerOffice);
  }

  /** The leader, who views his own profile, chooses his successor. Other members start his impeachment. */
  private onClickTanhe(): void {
    if (this.post.canHandOver) this.chooseHolder(Job.LEADER);
    else LegionLogic.sendImpeach();
  }

  /** Opens the list in which the player chooses the new holder of a post. */
  private chooseHolder(changeJob: number): void {
    const { uid: changeUid, selectJobType: changeJobType, selectJobSite: changeJobSite } = this.post.record;
    const chosenSeat =
      changeJob === Job.LEADER ? { changeJobType: 0, changeJobSite: 0 } : { changeJobType, changeJobSite };
    openPanel(PanelManageIdx.COMMON_MINISTER_FILTER, { changeJob, changeUid, ...chosenSeat });
  }

  /** Asks whether to take the post away from the shown player. */
  private revokeClick(): void {
    const { inst: holder } = OtherPlayerDataLogic;
    if (!this.mayChange) prompt(Text.NOT_YOURS_TO_GIVE);
    else if (this.post.playerOffice === Job.MEMBER) this.closeOutdated();
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById2(ASK_REVOKE_TEXT, holder.Name, holder.Office),
        okHandler: Callback.of(this, this.sureToChange),
      });
  }

  private sureToChange(): void {
    const { post } = this;
    if (post.hasChanged) this.closeOutdated();
    else this.m_hChangeHand?.({ uid: post.record.uid, regimentJob: Job.MEMBER, jobType: 0, jobSite: 0 });
  }

  private closeOutdated(): void {
    prompt(Text.POST_CHANGED);
    this.window.closeInterface();
  }
}

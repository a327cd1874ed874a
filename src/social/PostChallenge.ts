import { CampaginLogic } from '../battle/CampaginLogic';
import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { type TextId, Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { LegionData } from '../legion/LegionData';
import type { ViewedPost, ProfileWindow } from './ViewedPost';

const LEADER_GIVES_TEXT = 601418;
const POST_TOO_LOW_TEXT = 601464;
const HELP_TEXT = 9900147;

/**
 * Challenges the holder of a post in the legion. The player chooses his team, and then fights for the post. In some
 * legions the leader gives the posts instead.
 */
export class PostChallenge {
  constructor(
    private readonly window: ProfileWindow,
    private readonly post: ViewedPost,
  ) {
    const { view } = window;
    view.getChild('btn_change').onClick(this, this.onClickChallengeJob);
    view.getChild('btn_yaoqiu').onClick(this, this.onClickYaoqiu);
  }

  /** Lets the player choose his team for a fight for the shown player's post, or says why he cannot fight for it. */
  private onClickChallengeJob(): void {
    const refusal = this.refusal();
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

  /** Why the player cannot fight for the shown player's post: a text and its parameters. Null if he can. */
  private refusal(): [text: TextId, ...params: string[]] | null {
    const { inst } = LegionData;
    const { post } = this;
    if (doesLeaderGivePosts()) return [LEADER_GIVES_TEXT];
    const { playerOffice: wantedPost } = post;
    // Post 1 is the highest.
    const isLowerThanOwn = wantedPost > inst.ownJob;
    if (!wantedPost || isLowerThanOwn) return [POST_TOO_LOW_TEXT];
    const { ownScore, holdersScore } = post.scores;
    const isAhead = ownScore > holdersScore;
    if (!isAhead) return [post.isForPower ? Text.POWER_TOO_LOW : Text.CONTRIBUTION_TOO_LOW];
    const secondsToWait = inst.contestWait(post.record.selectJobNum);
    if (secondsToWait > 0) return [Text.NEXT_CONTEST, ComFunConfig.frameTime(secondsToWait)];
    return post.hasChanged ? [Text.POST_CHANGED] : null;
  }

  /** Starts the fight for the post after the player has chosen his team, unless the posts have changed meanwhile. */
  private jobChallengeCommit(): void {
    const { uid, selectJobType, selectJobTitle, selectJobSite } = this.post.record;
    if (doesLeaderGivePosts()) prompt(LEADER_GIVES_TEXT);
    else if (this.post.hasChanged) prompt(Text.POST_CHANGED);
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
}

const doesLeaderGivePosts = (): boolean => LegionData.inst.m_nJobGetType === LegionData.LEGION_ZHIDU_JUNZHU;

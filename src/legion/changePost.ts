import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { OtherPlayerDataLogic } from '../social/OtherPlayerDataLogic';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import type { LegionMemberData } from './LegionMemberData';
import { Job, JobSystem } from './postRules';

const HAND_OVER_TEXT = 601588;

/** A post of the legion. `changeJobType` and `changeJobSite` identify its seat, if the post has several. */
interface Seat {
  changeJob: Job;
  changeJobType: number;
  changeJobSite: number;
}

/** Posts are numbered from the leader down. */
const isBelow = (post: number, other: number): boolean => post > other;

/** Gives a member a post, if the player may do that. A leader who gives away his own post must confirm it first. */
export function givePost(member: LegionMemberData, seat: Seat): void {
  const { changeJob: newPost, changeJobType: jobType, changeJobSite: jobSite } = seat;
  if (!needRightToChange(member, newPost)) return;
  const send = () => sendChange({ uid: member.m_nUID, regimentJob: newPost, jobType, jobSite });
  if (newPost !== Job.LEADER) {
    send();
    return;
  }
  // The player cannot take the leadership back himself.
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: TemplateReader.getLanguageById2(HAND_OVER_TEXT, member.m_strName),
    okHandler: Callback.of(null, send),
  });
}

/** Takes his post away from a member, if the player may do that. */
export function takePostAway(member: LegionMemberData, { changeJob: post }: Seat): void {
  // `Job.MEMBER` means no post, so there is nothing to take away.
  if (post === Job.MEMBER || !needRightToChange(member, post)) return;
  sendChange({ uid: member.m_nUID, regimentJob: Job.MEMBER, jobType: 0, jobSite: 0 });
}

function sendChange(change: Parameters<typeof LegionLogic.sendChangeJob>[0]): void {
  const { inst } = LegionData;
  // A leader who changes posts already knows of his own post: it need not be announced to him any more.
  if (inst.ownJob === Job.LEADER) inst.m_nLegionMark = '';
  LegionLogic.sendChangeJob(change);
}

/** Whether the player can give a member this post or take it away. If not, a message says why. */
function needRightToChange(member: LegionMemberData, post: Job): boolean {
  const refusal = refusalToChange(member, post);
  if (refusal) prompt(refusal);
  return !refusal;
}

/**
 * Id of the text that says why the player cannot change this member's post; 0 if he can. The player may give posts
 * below his own to members below him. In some legions only the leader may do so.
 */
function refusalToChange(member: LegionMemberData, post: Job): TextId {
  const { ownJob, m_nJobGetType } = LegionData.inst;
  const mayGivePosts = OtherPlayerDataLogic.inst.isShowChangeBtn();
  // The leader can also hand over his own post.
  const mayGiveThisPost = isBelow(post, ownJob) || post === Job.LEADER;
  const isMemberBelowPlayer = isBelow(member.m_nJob, ownJob);
  if (!mayGivePosts || !mayGiveThisPost || !isMemberBelowPlayer) return Text.NOT_YOURS_TO_GIVE;
  const onlyLeaderGivesPosts = m_nJobGetType === JobSystem.CONTEST;
  if (onlyLeaderGivesPosts && ownJob !== Job.LEADER) return Text.LEADER_GIVES_POSTS;
  return 0;
}

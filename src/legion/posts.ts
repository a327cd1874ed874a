import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { stage } from '../engine/Stage';
import { Proto, type Reply } from '../proto/Proto';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import { showRewards } from '../ui/widgets/showRewards';
import { jobBenefits } from './jobBenefits';
import { LegionData } from './LegionData';
import type { Job } from './postRules';

const { API } = Proto;
const E = GameEventType;
const IMPEACHED_TEXT = 601345;
const PAID_TOMORROW_TEXT = 601871;
/** Place and look (`moveType`) of the texts about a new post. */
const PIXELS_BELOW_CENTRE = 200;
const SPECIAL = 3;

/** The player takes the place of a leader who has been away for days. */
export function sendImpeach(): void {
  Requests.send(API.ProtoFaction_FactionImpeachReq, null, { once: true });
}

export function recvImpeach({ playerName }: Reply<'ProtoFaction_FactionImpeachReq'>): void {
  prompt(IMPEACHED_TEXT, playerName);
  GameEventManager.event(E.LEGION_IMPEACH_MASTER);
  GameEventManager.event(E.LEGION_MY_JOB_MARK_CHANGE);
}

/** Gives a member another post. */
export function sendChangeJob(change: { uid: number; regimentJob: number; jobType: number; jobSite: number }): void {
  const { uid, regimentJob, jobType, jobSite } = change;
  Requests.send(
    API.ProtoFaction_FactionChangeJobReq,
    { playerUid: uid, jobTitle: regimentJob, jobType, jobSite },
    { once: uid },
  );
}

/** Called after the player has given a member another post. */
export function recvChangeJob(change: Reply<'ProtoFaction_FactionChangeJobReq'>): void {
  const { playerUid, jobTitle, jobType, jobSite } = change;
  prompt(Text.DONE);
  GameEventManager.eventMsg(API.ProtoFaction_FactionChangeJobReq);
  const member = LegionData.inst.m_aryMember.find(({ m_nUID }) => m_nUID === num(playerUid));
  if (!member) return;
  member.m_nJob = jobTitle;
  member.m_nJobType = jobType;
  member.m_nJobSite = jobSite;
  GameEventManager.event(E.LEGION_MEMBER);
}

/** Takes a vacant seat (a place of a legion post). `uid` must be 0: the server refuses a seat that a member holds. */
export function sendChallengeJob(uid: number, jobType: number, jobSite: number, job: number): void {
  Requests.send(
    API.ProtoFaction_FactionChallengeJobReq,
    { challengeUid: uid, challengeJobType: jobType, challengeJobSite: jobSite, challengeJobTitle: job },
    { once: true },
  );
}

/** Changes how the legion fills its posts (`JobSystem`). */
export function sendChangeJobGetType(jobGetType: number): void {
  Requests.send(API.ProtoFaction_FactionChangeJobGetTypeReq, { jobGetType }, { once: true });
}

/** Called when the player has seen that his post has changed. */
export function sendChangeJobMark(): void {
  // `m_nLegionMark` is the last change of the player's post, `shownMark` the last announced one. Clear both: the next
  // change may have the same text and must be announced too.
  LegionData.inst.m_nLegionMark = LegionData.inst.shownMark = '';
  if (LegionData.isHaveLegion()) Requests.send(API.ProtoFaction_FactionChangeJobMarkReq);
}

export function sendGetJobSalary(): void {
  Requests.send(API.ProtoFaction_FactionGetJobSalaryReq, null, { once: true });
}

/** Shows the wage that the player has claimed. The next one can be claimed tomorrow. */
export function recvGetJobSalary(reply: Reply<'ProtoFaction_FactionGetJobSalaryReq'>): void {
  const [, tomorrow] = LegionData.today();
  showRewards(reply.rewardStr);
  LegionData.inst.m_nNextJobSalaryTime = tomorrow;
  LegionData.inst.isPostPaid = false;
  GameEventManager.event(E.LEGION_JOB_SALARY_UPDATE, reply);
}

/**
 * Pay of the player's post: wage, bonus on levies from cities, and bonus on levies from buildings. With
 * `separateByBars`, lines are separated by "|" instead of line breaks.
 */
export function getLegionJobWerfInfo(separateByBars = false): string[] {
  const fame = TemplateReader.getTemplateById(TemplateReader.FACTION_FAME, ManageBasis.classes.CityData.getFameID());
  const { ownJob } = LegionData.inst;
  if (!fame || !ownJob) return [];
  const lineEnd = separateByBars ? '|' : '\n';
  const { wages, levy, buildings } = jobBenefits(fame, ownJob as Job, lineEnd);
  return [wages, levy, buildings && lineEnd + buildings].filter(Boolean);
}

/** Benefits of the player's post, one text for each line. Empty while his legion has no reputation. */
export function postBenefits(separateByBars = false): string[] {
  const benefits = getLegionJobWerfInfo(separateByBars);
  if (!benefits.length) return [];
  const lines = TemplateReader.getLanguageById2(Text.POST_BENEFITS, ...benefits)
    .split('\n')
    .filter(Boolean);
  return LegionData.inst.isPostPaid ? [...lines, TemplateReader.getLanguageById(PAID_TOMORROW_TEXT)] : lines;
}

/** Shows the benefits of the player's new post as floating texts. */
export function showJobChange(): void {
  CommonLabelController.addController({
    strConName: 'Com_FloatText',
    strTxName: 'fadeIn',
    x: stage.width / 2,
    y: stage.height / 2 + PIXELS_BELOW_CENTRE,
    mapParam: { aryItem: postBenefits().map((des) => ({ des, moveType: SPECIAL })) },
  });
  // Shows them only once.
  LegionData.inst.m_nLegionMyMarkFlag = false;
}

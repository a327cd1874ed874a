import { addSharedSource, onBonus } from '../player/bonuses';
import type { Context } from '../core/Context';
import { dailyCountsOf, countUpTo } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { type Legion, legionOf, levelRow, needLegion, ofLegion } from './legions';
import { onMembers } from './membership';
import { onGreeting, onLegionInfo, sendToLegion } from './legionMessages';
import { isComputerPlayer } from '../core/uids';
import { existingPlayer, type Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give, rewardsInWords, pay } from '../player/rewards';
import { row, table } from '../core/tables';
import { countLevelMission } from './legionLevel';
import { onStrengths } from '../player/strengths';

// Skills of a legion, which strengthen the heroes of all members. Members donate to a skill (`donateToSkill`). The
// donations are its experience, and when it reaches the next level, `updateBonus` renews what each member gets from it.

interface Skill {
  level: number;
  exp: number;
  /** Whether members can donate to the skill. */
  open: boolean;
  /** The last donations, the newest first. */
  log: string[];
}

/** All skills of the legion. Skills that its level has opened since the last call are added. */
function skillsOf(server: GameServer, legion: Legion): Record<string, Skill> {
  const skills = ofLegion(server, legion.uid, 'skills', () => ({}) as Record<string, Skill>);
  for (const { id, factionlv } of table('FACTION_SKILL').values())
    if (factionlv <= legion.level) skills[id] ??= { level: 1, exp: 0, open: true, log: [] };
  return skills;
}

const skillLevelRow = (skill: number | string, level: number) => row('FACTION_SKILL_LV', 100 * Number(skill) + level);

/** The `FACTION_SKILL_LV` row of a skill at the legion's present level. Undefined if the legion lacks the skill. */
export function levelOfSkill(server: GameServer, legion: Legion, id: number) {
  const skill = skillsOf(server, legion)[id];
  return skill && skillLevelRow(id, skill.level);
}

// Donations

/** Donates to a skill. The player chooses one of three prices (`type`), which bring different experience. */
on('ProtoFaction_FactionDonateSkillReq', ({ skillId, type }, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context);
  const skill = skillsOf(server, legion)[skillId];
  const hasNextLevel = skill && !!skillLevelRow(skillId, skill.level + 1);
  need(skill?.open && hasNextLevel && (type === 1 || type === 2 || type === 3));
  // Counts this donation, or refuses it above the day's limit.
  need(countUpTo(dailyCountsOf(player, now), 'legionGifts', levelRow(legion).jcount));
  const prices = skillLevelRow(skillId, skill.level)!;
  const cost = prices[`cost${type}`];
  pay(context, cost);
  donateToSkill(server, legion, skillId, prices[`exp${type}`], `${profileOf(player).name}: ${rewardsInWords(cost)}`);
  give(context, prices[`FactionExp${type}`]);
  return { infos: [skillInfo(skillId, skill)], exploit: legion.members[player.uid].contribution };
});

const KEPT_DONATIONS = 30;
/** Kind of level mission that counts donations to skills. */
const DONATION_MISSION = 1019;

/** Adds experience that a player or a computer player has donated to a skill. `logEntry` says who has given what. */
export function donateToSkill(
  server: GameServer,
  legion: Legion,
  id: number,
  experience: number,
  logEntry: string,
): void {
  const skill = skillsOf(server, legion)[id];
  skill.exp += experience;
  countLevelMission(server, legion, DONATION_MISSION);
  skill.log = [logEntry, ...skill.log].slice(0, KEPT_DONATIONS);

  const levelBefore = skill.level;
  let next = skillLevelRow(id, skill.level + 1);
  while (next && skill.exp >= next.exp) {
    skill.exp -= next.exp;
    skill.level++;
    next = skillLevelRow(id, skill.level + 1);
  }
  if (skill.level > levelBefore)
    for (const uid of Object.keys(legion.members)) updateBonus(server, legion, existingPlayer(server, Number(uid)));
  // Send only the new line of the log: the client adds it to those that it has.
  sendSkills(server, legion, { infos: [skillInfo(id, skill, [logEntry])] });
}

/** Opens a skill for donations, or closes it. */
on('ProtoFaction_FactionSetSkillStateReq', ({ skillId, skillState }, context) => {
  const { server } = context;
  const legion = needLegion(context, 'lockskill');
  const skill = skillsOf(server, legion)[skillId];
  need(skill);
  skill.open = skillState === 1;
  sendSkills(server, legion);
  return { infos: [skillInfo(skillId, skill)] };
});

// Bonuses for the heroes of members

/** What the legion's skills add to the player's heroes. Stored with him, because `onBonus` knows only the player. */
const bonusOf = (player: Player) => player.slice('legionSkills', () => ({ props: '' }));

onBonus(
  'heroes',
  addSharedSource((player) => bonusOf(player).props),
);

/** Updates the bonus of one member after he has joined or a skill has risen. */
function updateBonus(server: GameServer, legion: Legion, player: Player): void {
  // Heroes of computer players grow with the age of the world instead.
  if (isComputerPlayer(player.uid)) return;
  bonusOf(player).props = Object.entries(skillsOf(server, legion))
    .map(([id, { level }]) => skillLevelRow(id, level)?.prop)
    .filter(Boolean)
    .join(',');
}

onMembers({
  entered: updateBonus,
  left: (_server, _legion, player) => void (bonusOf(player).props = ''),
});

// The skills for clients

// Sent to members at each login, and again when the legion reaches a new level, which can open skills.
onGreeting(
  (context, legion) => context.push('ProtoFaction_FactionSetSkillStateReq', everySkill(context.server, legion)),
  (_context, { level }) => level,
);

onLegionInfo(({ player, now }) => ({ jcount: dailyCountsOf(player, now).legionGifts ?? 0 }));

onStrengths((player, server) => {
  const legion = legionOf({ server, player });
  if (!legion) return {};
  const levels = Object.entries(skillsOf(server, legion)).map(([id, { level }]) => [id, level]);
  return { skillInfo: { skillLv: Object.fromEntries(levels) } };
});

function sendSkills(server: GameServer, legion: Legion, body = everySkill(server, legion)): void {
  sendToLegion(server, legion, (context) => context.push('ProtoFaction_FactionSetSkillStateReq', body));
}

const everySkill = (server: GameServer, legion: Legion) => ({
  infos: Object.entries(skillsOf(server, legion)).map(([id, skill]) => skillInfo(id, skill)),
});

const skillInfo = (id: number | string, { level, exp, open }: Skill, logs: string[] = []) => ({
  skillId: Number(id),
  skillLv: level,
  skillState: Number(open),
  skillExp: exp,
  logs,
});

on('ProtoFaction_FactionGetSkillLogReq', ({ skillId }, context: Context) => {
  const legion = legionOf(context);
  const skill = legion && skillsOf(context.server, legion)[skillId];
  // The client puts each line above those before, so the oldest comes first.
  return skill ? { info: skillInfo(skillId, skill, [...skill.log].reverse()) } : {};
});

import { addSharedSource, onBonus } from '../player/bonuses';
import type { Context } from '../core/Context';
import { dailyCountsOf, countUpTo } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import {
  type Legion,
  legionOf,
  levelRow,
  needLegion,
  ofLegion,
  onGreeting,
  onLegionInfo,
  onMembers,
  sendToLegion,
} from './legions';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give, rewardsInWords, pay } from '../player/rewards';
import { row, table } from '../core/tables';
import { countLevelMission } from './legionLevel';
import { onStrengths } from '../player/strengths';

interface Skill {
  level: number;
  exp: number;
  /** Members may give to it. */
  open: boolean;
  /** Newest first. */
  log: string[];
}

const KEPT = 30;
const DONATIONS = 1019;

/** Skills that the legion's level has opened stand among them as soon as somebody looks. */
function skillsOf(server: GameServer, legion: Legion): Record<string, Skill> {
  const skills = ofLegion(server, legion.uid, 'skills', () => ({}) as Record<string, Skill>);
  for (const { id, factionlv } of table('FACTION_SKILL').values())
    if (factionlv <= legion.level) skills[id] ??= { level: 1, exp: 0, open: true, log: [] };
  return skills;
}

const levelOf = (skill: number | string, level: number) => row('FACTION_SKILL_LV', 100 * Number(skill) + level);

export function levelOfSkill(server: GameServer, legion: Legion, id: number) {
  const skill = skillsOf(server, legion)[id];
  return skill && levelOf(id, skill.level);
}

const record = (id: number | string, { level, exp, open }: Skill, logs: string[] = []) => ({
  skillId: Number(id),
  skillLv: level,
  skillState: Number(open),
  skillExp: exp,
  logs,
});

const everySkill = (server: GameServer, legion: Legion) => ({
  infos: Object.entries(skillsOf(server, legion)).map(([id, skill]) => record(id, skill)),
});

onGreeting(
  (context, legion) => context.push('ProtoFaction_FactionSetSkillStateReq', everySkill(context.server, legion)),
  (_context, { level }) => level,
);
onLegionInfo(({ player, now }) => ({ jcount: dailyCountsOf(player, now).legionGifts ?? 0 }));

// What they bring to the heroes of every member

onStrengths((player, server) => {
  const legion = legionOf({ server, player });
  if (!legion) return {};
  const levels = Object.entries(skillsOf(server, legion)).map(([id, { level }]) => [id, level]);
  return { skillInfo: { skillLv: Object.fromEntries(levels) } };
});

const bonusOf = (player: Player) => player.slice('legionSkills', () => ({ props: '' }));
onBonus(
  'heroes',
  addSharedSource((player) => bonusOf(player).props),
);

/** The world's own lords grow with its days alone. */
function strengthen(server: GameServer, legion: Legion, player: Player): void {
  if (isComputerPlayer(player.uid)) return;
  bonusOf(player).props = Object.entries(skillsOf(server, legion))
    .map(([id, { level }]) => levelOf(id, level)?.prop)
    .filter(Boolean)
    .join(',');
}

onMembers({
  entered: strengthen,
  left: (_server, _legion, player) => void (bonusOf(player).props = ''),
});

function strengthenAll(server: GameServer, legion: Legion): void {
  for (const uid of Object.keys(legion.members)) strengthen(server, legion, server.playerByUid(Number(uid))!);
}

// Gifts to them

on('ProtoFaction_FactionDonateSkillReq', ({ skillId, type }, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context);
  const skill = skillsOf(server, legion)[skillId];
  need(skill?.open && levelOf(skillId, skill.level + 1) && (type === 1 || type === 2 || type === 3));
  need(countUpTo(dailyCountsOf(player, now), 'legionGifts', levelRow(legion).jcount));
  const step = levelOf(skillId, skill.level)!;
  const cost = step[`cost${type}`];
  pay(context, cost);
  raise(server, legion, skillId, step[`exp${type}`], `${profileOf(player).name}: ${rewardsInWords(cost)}`);
  give(context, step[`FactionExp${type}`]);
  return { infos: [record(skillId, skill)], exploit: legion.members[player.uid].contribution };
});

/** Also for lords who give by themselves. */
export function raise(server: GameServer, legion: Legion, id: number, amount: number, line: string): void {
  const skill = skillsOf(server, legion)[id];
  skill.exp += amount;
  countLevelMission(server, legion, DONATIONS);
  skill.log = [line, ...skill.log].slice(0, KEPT);
  const { level } = skill;
  for (let next = levelOf(id, skill.level + 1); next && skill.exp >= next.exp; next = levelOf(id, skill.level + 1)) {
    skill.exp -= next.exp;
    skill.level++;
  }
  if (skill.level > level) strengthenAll(server, legion);
  // The client puts the new line in front of those that it knows.
  tellSkills(server, legion, { infos: [record(id, skill, [line])] });
}

function tellSkills(server: GameServer, legion: Legion, body = everySkill(server, legion)): void {
  sendToLegion(server, legion, (context) => context.push('ProtoFaction_FactionSetSkillStateReq', body));
}

on('ProtoFaction_FactionSetSkillStateReq', ({ skillId, skillState }, context) => {
  const { server } = context;
  const legion = needLegion(context, 'lockskill');
  const skill = skillsOf(server, legion)[skillId];
  need(skill);
  skill.open = skillState === 1;
  tellSkills(server, legion);
  return { infos: [record(skillId, skill)] };
});

on('ProtoFaction_FactionGetSkillLogReq', ({ skillId }, context: Context) => {
  const legion = legionOf(context);
  const skill = legion && skillsOf(context.server, legion)[skillId];
  // The client puts each line in front of those before.
  return skill ? { info: record(skillId, skill, [...skill.log].reverse()) } : {};
});

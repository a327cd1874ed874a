import { LevelMission } from '../../src/legion/rules';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { type Legion, legionPowers, needLegion, ofLegion } from './legions';
import { need } from '../core/Refusal';
import { row, type Row, table } from '../core/tables';
import { sendLegionInfo } from './legion';
import { writeJournal } from './legionJournal';
import { translate } from '../core/translation';

// The level of a legion. An officer raises it by one when the legion has enough experience and has finished the
// missions of the next level, which are rows of `FACTION_TASK`. For example, mission 301 must be finished before level
// 3.
//
// For some kinds of missions, a function returns the progress, such as the number of members (`onLevelMission`). For
// all others, deeds are counted (`countLevelMission`).

on('ProtoFaction_FactionManualUpgradeReq', (_request, context) => {
  need(raiseLevel(context.server, needLegion(context, 'upgrade')));
});

/** Raises the legion's level by one. Returns false if it lacks experience or has unfinished missions. */
export function raiseLevel(server: GameServer, legion: Legion): boolean {
  const nextLevel = row('FACTION_LV', legion.level + 1);
  if (!nextLevel || legion.exp < nextLevel.exp) return false;
  const hasUnfinishedMission = levelMissions(server, legion).some(({ state }) => !state);
  if (hasUnfinishedMission) return false;
  legion.level++;
  writeJournal(server, legion, translate('The legion has reached level {s1}.', legion.level));
  sendLegionInfo(server, legion);
  return true;
}

on('ProtoFaction_FactionGetLvMissionReq', (_request, context) => ({
  missions: levelMissions(context.server, needLegion(context)),
}));

/** The id of a mission is 100 times the level to which it leads, plus a number. */
const IDS_PER_LEVEL = 100;

/** The missions that the legion must finish before its next level, with its progress. `state` is 1 when finished. */
function levelMissions(server: GameServer, legion: Legion) {
  return [...table('FACTION_TASK').values()]
    .filter(({ id }) => Math.floor(id / IDS_PER_LEVEL) === legion.level + 1)
    .map((task) => {
      const { id, missiontype: kind, times: goal } = task;
      const progress = missionCounters.get(kind)?.(server, legion, task) ?? countsOf(server, legion)[kind] ?? 0;
      return { id, reachNum: Math.min(progress, goal), state: Number(progress >= goal) };
    });
}

type Task = Row<'FACTION_TASK'>;
const missionCounters = new Map<number, (server: GameServer, legion: Legion, task: Task) => number>();

/** Registers the function that returns a legion's progress in one kind of level mission. */
export function onLevelMission(kind: number, count: (server: GameServer, legion: Legion, task: Task) => number): void {
  missionCounters.set(kind, count);
}

onLevelMission(LevelMission.MEMBERS, (_server, { members }) => Object.keys(members).length);
onLevelMission(LevelMission.POWER, (server, { uid }) => legionPowers(server)[uid]);

const countsOf = (server: GameServer, { uid }: Legion) =>
  ofLegion(server, uid, 'counts', () => ({}) as Record<string, number>);

/** Counts a deed of a member for the level missions of this kind. */
export function countLevelMission(server: GameServer, legion: Legion, kind: number): void {
  const counts = countsOf(server, legion);
  counts[kind] = (counts[kind] ?? 0) + 1;
}

/*
 * Answers what clients ask during the ring contest. The handlers work on two states: the player's
 * own contender (teams, their times, claimed rewards) and the contest that all players share
 * (rings, walkers, points). Each handler that changes something makes its checks with `need`
 * first, so a refused request leaves both as they were. Sending a team only puts it on its way;
 * the contest's update each second lets it arrive and fight.
 */
import { Setting } from '../../src/core/settings';
import { MAX_TEAM_HEROES, TEAM_PLACES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import { ArenaStatus, statusOf, TEAMS, TeamStatus } from '../../src/pvp/limitArena/limitArenaRules';
import { heroesInTeam } from '../battle/contestants';
import { meetsCondition } from '../player/functions';
import { on } from '../core/handlers';
import { heroesOf, qualityOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { numberSetting, row } from '../core/tables';
import { RINGS, type Contest, contestOf } from './ringContest';
import { teamTimes, contenderOf, teamRecord } from './ringTeams';
import { ringRecord, walkerRecord, WHOLE_RANKING, rankRecords, placeOf } from './ringRecords';
import { startWalk, leaveRing } from './ringBattles';
import { POINT_REWARDS } from './limitArena';

// Requests of players in the contest for the rings: setting up their teams, sending them to rings, and claiming rewards
// for their points.

// Teams

/** Changes the heroes of a team. `teamStr` has the uid of a hero for each place, and 0 or less for an empty one. */
on('ProtoActivity_ActArenaTeamUpReq', ({ teamId, teamStr }, { server, player, now }) => {
  const contender = contenderOf(player, server);
  const contest = contestOf(server);
  need(mayTakePart(player, contest), Text.NOT_OPEN);
  // Teams can be changed during the preparation and also while the contest runs.
  need(contest.status !== ArenaStatus.CLOSED && isTeamNumber(teamId), Text.NOT_OPEN);
  const places = teamStr.split(',').map(Number);
  // For example, "12,-1,7,0,-1,-1" has six places and the heroes 12 and 7.
  const heroUids = places.filter((uid) => uid > 0);
  const hasNoHeroTwice = new Set(heroUids).size === heroUids.length;
  need(places.length === TEAM_PLACES && heroUids.length <= MAX_TEAM_HEROES && hasNoHeroTwice, Text.NO_TEAM);
  // The team being changed is left out, so its heroes may stay or swap places. Team numbers begin
  // at 1, the list at 0.
  const heroesInOtherTeams = contender.teams.flatMap((team, i) =>
    i === teamId - 1 ? [] : team.split(',').map(Number),
  );
  const isFreeHero = (uid: number) => !!heroesOf(player)[uid] && !heroesInOtherTeams.includes(uid);
  // A team with only empty places passes too, because `every` is true for an empty list. In this
  // way a player can free the heroes of a team for another one.
  need(heroUids.every(isFreeHero), Text.NO_TEAM);
  // Relies on the numeric order of `TeamStatus`: from `STATIONED` on, a team can't be changed.
  need(teamStatusOf(contender, teamId, now) < TeamStatus.STATIONED);
  contender.teams[teamId - 1] = teamStr;
  return { myGroupC: teamRecord(player, server, teamId) };
});

/** Sends a team to a ring. A team that holds another ring leaves it at once. */
on('ProtoActivity_ActArenaOnAtkUpReq', ({ teamId, target: ring }, context) => {
  const { server, player, now } = context;
  const contender = contenderOf(player, server);
  const contest = contestOf(server);
  need(mayTakePart(player, contest), Text.NOT_OPEN);
  need(contest.status === ArenaStatus.RUNNING && RINGS.includes(ring), Text.NOT_OPEN);
  need(isTeamNumber(teamId));
  const teamStatus = teamStatusOf(contender, teamId, now);
  // A team that is still marching or recovering is refused. One that holds a ring may move on.
  need(teamStatus === TeamStatus.READY || teamStatus === TeamStatus.STATIONED);
  const isHeldBy = (name: string, uid: number) => contest.berths[name]?.uid === uid;
  // Refuses the ring if any of the player's teams holds it, so he can't fight himself.
  need(!isHeldBy(ring, player.uid));
  // Looks for a ring held by this very team. Rings that the player's other teams hold are kept.
  const oldRing = RINGS.find((name) => isHeldBy(name, player.uid) && contest.berths[name]!.team === teamId);
  if (oldRing) leaveRing(server, oldRing);
  // Set after the old ring is left, so that the new trip is what remains recorded. From now on the
  // team counts as marching, and a second request is refused.
  contender.times[teamId - 1] = teamTimes({ trip: now });
  // The walker takes the heroes along as text, and the ring's details are later read from the
  // holder's own `heroes`, not from the contender.
  startWalk(server, { uid: player.uid, team: teamId, heroes: contender.teams[teamId - 1], target: ring });
  return { myGroupC: teamRecord(player, server, teamId) };
});

// Gives up a ring. Only its present holder can do so: if he was beaten in the meantime, or the
// contest has ended and emptied the rings, he learns that his team is gone.
on('ProtoActivity_ActArenaGiveUpTargetReq', ({ target: ring }, { server, player }) => {
  // Read before `leaveRing`, because the reply still needs the number of the team that stood
  // there.
  const holder = contestOf(server).berths[ring];
  need(holder?.uid === player.uid, Text.TEAM_IS_GONE);
  leaveRing(server, ring);
  return { myGroupC: teamRecord(player, server, holder.team) };
});

/** Whether the player's level is high enough for the contest. */
const mayTakePart = (player: Player, { plan }: Contest) =>
  meetsCondition(player, row('ACTIVITY_PLAN', plan)?.level1 ?? '');

/**
 * Must be checked before `teamId - 1` is used as an index into `teams` and `times`.
 */
const isTeamNumber = (teamId: number) => teamId >= 1 && teamId <= TEAMS;

/**
 * The status is worked out from the heroes, the recorded times and the present second. A team
 * therefore recovers by the passing of time alone, without an update.
 */
const teamStatusOf = ({ teams, times }: ReturnType<typeof contenderOf>, teamId: number, now: number): TeamStatus =>
  statusOf(teams[teamId - 1].split(','), times[teamId - 1], numberSetting(Setting.LIMIT_ARENA_REST), now);

// Rewards

on('ProtoActivity_ActArenaGetSelfAwardReq', ({ awardId }, context) => {
  const { server, player } = context;
  const contender = contenderOf(player, server);
  const award = row('DYNASTY_AWARD', awardId);
  // `DYNASTY_AWARD` also has rewards of other types, which can't be claimed here.
  need(award && award.type === POINT_REWARDS && !contender.claimed.includes(awardId));
  // Exactly the needed points are enough. A player without an entry has 0.
  need((contestOf(server).points[player.uid] ?? 0) >= award.integral, Text.NOT_ENOUGH);
  // This list also keeps the reward out of the mails that are sent when the next contest begins.
  // Without the entry the player would get it twice.
  contender.claimed.push(awardId);
  give(context, award.rewards);
  return { awardId, selfAwards: contender.claimed };
});

// What players see of the contest

on('ProtoActivity_ActArenaGetInfoReq', (_request, { server, player }) => {
  // Points and ranking of the last contest can still be read after its end, until the next one
  // resets them. `start` is in seconds, but clients get milliseconds.
  const contest = contestOf(server);
  return {
    status: contest.status,
    beginTime: contest.start * 1000,
    myGroupList: Array.from({ length: TEAMS }, (_, i) => teamRecord(player, server, i + 1)),
    actArenaMyC: {
      point: contest.points[player.uid] ?? 0,
      selfAwards: contenderOf(player, server).claimed,
      rank: placeOf(server, player),
    },
    targetList: RINGS.map((ring) => ringRecord(server, ring)),
    atkGroupList: contest.walkers.map((walker) => walkerRecord(server, walker)),
    rankList: rankRecords(server),
  };
});

on('ProtoActivity_ActArenaGetRankReq', (_request, { server, player }) => ({
  rankList: rankRecords(server),
  myRank: placeOf(server, player),
  point: contestOf(server).points[player.uid] ?? 0,
  type: WHOLE_RANKING,
}));

/** Details of a ring: its holder's heroes and the attacks that holders have won there. */
on('ProtoActivity_ActArenaTargetInfoReq', ({ target: ring }, { server }) => {
  need(RINGS.includes(ring));
  // A free ring has no holder, and `teamDetailStr` is then empty. Otherwise it has
  // "id,level,star,rank,quality" for each hero, separated by semicolons.
  const holder = contestOf(server).berths[ring];
  const player = holder && server.playerByUid(holder.uid);
  return {
    actArenaTargetC: ringRecord(server, ring),
    logList: (contestOf(server).logs[ring] ?? []).map((params) => ({ landId: Text.HELD_OUT, params })),
    teamDetailStr: player
      ? heroesInTeam(player, holder.heroes)
          .map((hero) => [hero.id, hero.level, hero.star, hero.rank, qualityOf(hero)].join())
          .join(';')
      : '',
  };
});

import { WEEK } from '../../src/core/day';
import { splitList } from '../../src/core/splitList';
import { ofWeek, weekStart } from '../core/weekly';
import type { Context } from '../core/Context';
import { type Deed, onDeed } from '../tasks/deeds';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { rankScores } from '../core/ranked';
import { type Legion, legionByUid, legionOf, needLegion } from './legions';
import { onGreeting, sendToLegion } from './legionMessages';
import { owedToLeavers, playersOf, RANK_PRIZES, sendShare, takenInOldRecord, UNCLAIMED_MAIL } from './legionShares';
import { addHabit } from '../lords/lords';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { payRankPrize } from '../social/rankPrizes';
import { need } from '../core/Refusal';
import { give, parseRewards, mergeRewards } from '../player/rewards';
import { type Row, table } from '../core/tables';

// The weekly race, in which players earn points for their legions by certain deeds. Each week the next row of
// `FACTION_RACE` says which deeds count, and for how many points. When the points of a legion reach a goal, each member
// can claim its reward. At the end of the week, `payLastWeek` mails the rewards that were not claimed, and prizes to
// the best players.

const SHOWN_PLAYERS = 20;

/** The points of this week. */
interface Standings {
  /** Points by player uid and by legion uid. */
  players: Record<string, number>;
  legions: Record<string, number>;
  /** When each player reached his score. Missing in worlds saved by older versions. */
  since?: Record<string, number>;
  /** Numbers of the goals whose rewards each player has taken, by player uid. The first goal has the number 0. */
  taken?: Record<string, number[]>;
}

/** When the week ends, `payLastWeek` runs and the points begin at 0 again. */
const standingsOf = ofWeek('legionRace', (): Standings => ({ players: {}, legions: {} }), payLastWeek);

type Race = Row<'FACTION_RACE'>;

/** The race of the week that begins at `week`. */
function raceOfWeek(week: number): Race {
  const all = [...table('FACTION_RACE').values()];
  return all[Math.round(week / WEEK) % all.length];
}
const currentRace = ({ now }: Pick<GameServer, 'now'>): Race => raceOfWeek(weekStart(now));

// Points: players earn them by deeds, computer players at random

/** Points for each deed that counts in a race. The column has "deed:points,…". */
const pointsByDeed = ({ deeds }: Race) =>
  new Map(splitList(deeds).map((entry) => entry.split(':').map(Number) as [Deed, number]));

const deedsOfAllRaces = new Set([...table('FACTION_RACE').values()].flatMap((race) => [...pointsByDeed(race).keys()]));
for (const deed of deedsOfAllRaces)
  onDeed(deed, (context, times) => {
    const { server, player } = context;
    const legion = legionOf(context);
    const points = pointsByDeed(currentRace(server)).get(deed);
    if (legion && points) addPoints(server, legion, player, points * times);
  });

const QUARTER_DAY = 6 * 3600;
/** Chance that a computer player earns points in a quarter of a day, and how many at most. */
const CHANCE_TO_SCORE = 0.5;
const MOST_POINTS = 20;

addHabit(QUARTER_DAY, (computerPlayer, { server, random }) => {
  const legion = legionOf({ server, player: computerPlayer });
  if (legion && random() < CHANCE_TO_SCORE)
    addPoints(server, legion, computerPlayer, Math.ceil(random() * MOST_POINTS));
});

/** Adds points for a player and his legion. Members are notified when the legion reaches a goal. */
function addPoints(server: GameServer, legion: Legion, player: Player, points: number): void {
  const standings = standingsOf(server);
  const { players, legions } = standings;
  const scoreBefore = legions[legion.uid] ?? 0;
  const score = (legions[legion.uid] = scoreBefore + points);
  players[player.uid] = (players[player.uid] ?? 0) + points;
  (standings.since ??= {})[player.uid] = server.now;
  const goals = goalsOf(currentRace(server));
  const hasReachedGoal = goals.some((goal) => scoreBefore < goal.score && goal.score <= score);
  if (!hasReachedGoal) return;
  sendToLegion(server, legion, (context) =>
    context.push('ProtoFaction_FactionTaskGetRaceRankReq', raceState(context, legion)),
  );
}

// Goals and their rewards

const goalsOf = ({ id }: Race) => [...table('FactionRaceReward').values()].filter(({ race }) => race === id);

/** Saved list with the numbers of the goals whose rewards the player has taken. Older versions saved it with him. */
const takenGoalsOf = (server: GameServer, uid: number, standings = standingsOf(server)): number[] =>
  ((standings.taken ??= {})[uid] ??= takenInOldRecord(server, uid, 'legionRace', 'taken') ?? []);

/** The goals that a legion has reached, and whose rewards the player has not taken. */
function unclaimedGoals(server: GameServer, legion: Legion, uid: number, standings = standingsOf(server)) {
  const legionScore = standings.legions[legion.uid] ?? 0;
  const taken = takenGoalsOf(server, uid, standings);
  return goalsOf(currentRace(server))
    .map(({ score, reward }, number) => ({ number, score, reward }))
    .filter(({ number, score }) => score <= legionScore && !taken.includes(number));
}

/** Claims the reward of a goal that the player's legion has reached. `site` counts the goals from 1. */
on('ProtoFaction_FactionTaskRaceRewardReq', ({ site }, context) => {
  const { server, player } = context;
  const legion = needLegion(context);
  const goal = unclaimedGoals(server, legion, player.uid).find(({ number }) => number === site - 1);
  need(goal);
  takenGoalsOf(server, player.uid).push(goal.number);
  give(context, goal.reward);
  return {
    state: raceState(context, legion).race.giftState,
    items: parseRewards(goal.reward).map(({ type, id, count }) => ({ type, id, num: count })),
  };
});

// A player who leaves his legion receives the rewards that he has not claimed.
owedToLeavers(({ server, player }, legion) => {
  const unclaimed = unclaimedGoals(server, legion, player.uid);
  takenGoalsOf(server, player.uid).push(...unclaimed.map(({ number }) => number));
  return { [currentRace(server).name]: unclaimed.map(({ reward }) => reward) };
});

/** Mails the prizes of the best players, and the rewards of reached goals that members have not taken. */
function payLastWeek(server: GameServer, standings: Standings): void {
  // `server.now` is the last moment of that week.
  const race = currentRace(server);
  const bestPlayers = ranking(standings).slice(0, SHOWN_PLAYERS);
  bestPlayers.forEach((uid, i) => payRankPrize(server, uid, RANK_PRIZES.race, race.name, i + 1));
  for (const legionUid of Object.keys(standings.legions)) {
    const legion = legionByUid(server, Number(legionUid));
    if (!legion) continue;
    for (const uid of playersOf(legion)) {
      const unclaimed = unclaimedGoals(server, legion, uid, standings);
      sendShare(server, uid, UNCLAIMED_MAIL, race.name, mergeRewards(unclaimed.map(({ reward }) => reward)));
    }
  }
}

// The race for clients

/** Uids of the players, the best first. Of players with equal scores, the first to reach the score leads. */
const ranking = ({ players, since }: Standings): number[] => rankScores(players, since).map(([uid]) => uid);

/** This week's race: the best players, the player's own place, and the goals that his legion can reach. */
function raceState({ server, player }: Context, legion: Legion) {
  const standings = standingsOf(server);
  const { players, legions } = standings;
  const week = weekStart(server.now);
  const race = raceOfWeek(week);
  const taken = takenGoalsOf(server, player.uid);
  const rankedUids = ranking(standings);
  return {
    info: rankedUids.slice(0, SHOWN_PLAYERS).flatMap((uid) => {
      const rankedPlayer = server.playerByUid(uid);
      if (!rankedPlayer) return [];
      const playerName = profileOf(rankedPlayer).name;
      const factionName = legionOf({ server, player: rankedPlayer })?.name ?? '';
      return { playerUid: uid, playerName, factionName, playerScore: players[uid] };
    }),
    rank: rankedUids.indexOf(player.uid) + 1,
    score: players[player.uid] ?? 0,
    race: {
      missionId: race.id,
      startTime: week,
      endTime: week + WEEK,
      factionScore: legions[legion.uid] ?? 0,
      giftState: goalsOf(race).map((_goal, i) => Number(taken.includes(i))),
      nextMissionId: raceOfWeek(week + WEEK).id,
    },
  };
}

// Sent to members at each login, and again when a new week begins.
onGreeting(
  (context, legion) => context.push('ProtoFaction_FactionTaskGetRaceRankReq', raceState(context, legion)),
  ({ now }) => weekStart(now),
);
on('ProtoFaction_FactionTaskGetRaceRankReq', (_request, context) => raceState(context, needLegion(context)));

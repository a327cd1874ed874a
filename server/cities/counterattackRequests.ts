import { portraitOf } from '../player/frames';
import { numberSetting } from '../core/tables';
import { goldFor } from '../../src/events/counterattack/counterattackRules';
import { CAPITAL, NPC_LEGION } from '../../src/worldmap/cityRules';
import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import { GOLD } from '../player/attributes';
import { type City, cityRow, endWar, everyCity, handOver, isAtWar, isNormal, onCity } from './cities';
import { attackOf, changeAttack, cycleOf, isUnderWay, resetsOf } from './counterattack';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { everyLegion, membershipOf } from '../legion/legions';
import { anyComputerPlayer } from '../lords/lords';
import { isComputerPlayer } from '../core/uids';
import { MailKind, sendMail } from '../social/mails';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { onPeriodEnd } from '../core/periods';
import { rankScores } from '../core/ranked';
import { ITEM } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { levelOfServer, worldLevel } from '../lords/worldLevel';
import { onDuel } from './cityBattles';
import { sendLegionInfo } from '../legion/legion';
import { endFreedom } from '../legion/crusades';
import { translate } from '../core/translation';

// The counterattack as clients see it, its rewards, and the fall of the cities. `npcAttacks.ts` sends the armies.
//
// After the last round, `payDefenders` pays the players for the groups that they have defeated. Some time later,
// `resetCitiesWhenDue` gives all cities to the NPC legion. Then legions free the cities again, and `ended` remembers who
// has freed each of them.

type State = Init<Reply<'ProtoCityWar_CityWarGetActInfoReq'>>;

/** Clients show a round as the current one from this many seconds before its start. */
const SECONDS_SHOWN_AHEAD = 900;
const SECONDS_BETWEEN_UPDATES = 5;
const MOST_DEFENDERS_SHOWN = 50;
/**
 * Values for rounds during which the server was stopped: number of computer players who defend the cities, and the most
 * groups that each of them defeats.
 */
const UNSEEN_DEFENDERS = 12;
const UNSEEN_KILLS = 9;

const milliseconds = (seconds: number) => Math.round(seconds * 1000);
const goldOf = (kills: number) => goldFor(kills, numberSetting);

/**
 * Number of groups that each player has defeated in the counterattack, by player uid. Includes battles that are not
 * over.
 */
function killsOf(server: GameServer): Record<string, number> {
  const kills = { ...attackOf(server).kills };
  const armies = everyCity(server).flatMap(({ army }) => (army?.strikesBack ? [army] : []));
  for (const { defenders } of armies)
    for (const [uid, count] of Object.entries(defenders)) kills[uid] = (kills[uid] ?? 0) + count;
  return kills;
}

/** The counterattack for clients: its current round, and the gold that each defender has earned so far. */
function stateOf(server: GameServer): State {
  const { now } = server;
  const { number: cycle, announced, rounds, resultShownUntil } = cycleOf(server);
  const isAnnounced = now >= announced;
  const hasBegun = now >= rounds[0];
  const isOverOrUnannounced = !isUnderWay(server);
  const roundsShown = rounds.filter((start) => start - SECONDS_SHOWN_AHEAD <= now).length;
  const currentRound = Math.max(1, roundsShown);
  const startOfRound = rounds[currentRound - 1];

  // The server still has the kills of the previous counterattack until the first armies set out.
  const areKillsNew = isAnnounced && attackOf(server).cycle === cycle;
  const defenders = areKillsNew ? rankScores(killsOf(server)).filter(([, kills]) => kills > 0) : [];
  return {
    cityWarInfo: {
      isStart: Number(hasBegun),
      isEnd: Number(isOverOrUnannounced),
      startTime: milliseconds(startOfRound),
      endTime: isAnnounced ? milliseconds(resultShownUntil) : 0,
      curRound: currentRound,
      maxRound: rounds.length,
      resetTimes: resetsOf(server),
      worldLv: worldLevel(server),
      serverLv: levelOfServer(server).minLv,
    },
    actRet: defendersRecord(server, defenders),
  };
}

/**
 * The groups that all defenders have defeated, and the gold that they have earned so far. Lists the best by name.
 * `defenders`: the best come first.
 */
function defendersRecord(server: GameServer, defenders: [uid: number, kills: number][]): State['actRet'] {
  return {
    killNum: defenders.reduce((sum, [, kills]) => sum + kills, 0),
    totalGold: defenders.reduce((sum, [, kills]) => sum + goldOf(kills), 0),
    warAct: defenders.slice(0, MOST_DEFENDERS_SHOWN).flatMap(([uid, kills]) => {
      const player = server.playerByUid(uid);
      return player ? { playerUid: uid, name: profileOf(player).name, totalGold: goldOf(kills) } : [];
    }),
  };
}

on('ProtoCityWar_CityWarGetActInfoReq', (_request, { server }) => stateOf(server));

// Payment of the defenders, and the fall of the cities

const lastSentState = new WeakMap<GameServer, string>();

/** Pays the defenders when the last army is defeated, lets the cities fall, and sends the counterattack to clients. */
everySecond((server) => {
  if (isPayDue(server) && !everyCity(server).some(({ army }) => army?.strikesBack)) payDefenders(server);
  resetCitiesWhenDue(server);
  if (Math.floor(server.now) % SECONDS_BETWEEN_UPDATES) return;
  const state = stateOf(server);
  const text = JSON.stringify(state);
  if (lastSentState.get(server) !== text) server.pushToAll('ProtoCityWar_CityWarGetActInfoReq', state);
  lastSentState.set(server, text);
});

/** Whether the last round is over and the defenders have not been paid yet. */
function isPayDue(server: GameServer): boolean {
  const { number, lastRoundEnds } = cycleOf(server);
  const { cycle, isPaid } = attackOf(server);
  return server.now >= lastRoundEnds && !(cycle === number && isPaid);
}

/**
 * Pays the defenders even if the server was stopped when the counterattack ended. Its remaining armies fight on, but
 * their battles no longer count.
 */
onPeriodEnd(
  'counterattack',
  (server) => cycleOf(server).nextCycleBegins,
  (server) => {
    if (isPayDue(server)) payDefenders(server);
  },
);

/** Ends the counterattack: pays every player for the groups that he has defeated, by mail. */
function payDefenders(server: GameServer): void {
  const attack = changeAttack(server);
  // Computer players fight the rounds during which the server was stopped.
  const missedRounds = cycleOf(server).rounds.length - attack.marched;
  for (let i = 0; i < missedRounds * UNSEEN_DEFENDERS; i++) {
    const defender = anyComputerPlayer(server, Math.random);
    if (!defender) continue;
    const kills = 1 + Math.floor(Math.random() * UNSEEN_KILLS);
    attack.kills[defender.uid] = (attack.kills[defender.uid] ?? 0) + kills;
  }
  attack.isPaid = true;

  for (const [uid, kills] of rankScores(killsOf(server))) {
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    const gold = goldOf(kills);
    if (!player || !gold) continue;
    sendMail(server, player, {
      kind: MailKind.SYSTEM,
      title: translate('The counterattack is over'),
      text: translate("You have beaten {s1} groups of the land's armies. The realm thanks you.", kills),
      rewards: `${ITEM}:${GOLD}:${gold}`,
      sender: translate('The Chancellor'),
    });
  }
}

/**
 * `done`: number of resets (all cities fall to the NPC legion) so far. In a new world it is -1, because resets that
 * were due before the world began are skipped.
 */
const noResets = () => ({ done: -1 });

/**
 * Lets all cities fall to the NPC legion when it is time, even if the server was stopped then. A new world only saves how
 * many resets were due before.
 */
function resetCitiesWhenDue(server: GameServer): void {
  const resetsDue = resetsOf(server);
  const { done: resetsDone } = server.world.look('resets', noResets);
  if (resetsDone === resetsDue) return;
  server.world.slice('resets', noResets).done = resetsDue;
  const isNewWorld = resetsDone < 0;
  if (isNewWorld) return;
  giveCitiesToNpcs(server);
  // Players who are online see the reset now, so their next login need not show it.
  for (const { player } of server.everyone) if (player) seenResetsOf(player, server).resets = resetsDue;
}

/**
 * Some time after each counterattack, all cities except the capital fall to the NPC legion. Legions have to free them
 * again.
 */
function giveCitiesToNpcs(server: GameServer): void {
  for (const city of everyCity(server)) {
    const { cityType: grade, defNum: mostGuards, cityLvMin: lowestLevel } = cityRow(city.id);
    if (!isNormal(city.id) || grade === CAPITAL) continue;
    if (isAtWar(city)) endWar(server, city, false);
    delete city.army;
    // Clients show who has lost the city.
    city.lost = city.owner;
    // Players who have not claimed their reward for an earlier liberation of the city now get it by mail.
    endFreedom(server, city);
    city.garrison = mostGuards;
    city.level = lowestLevel;
    handOver(server, city, NPC_LEGION);
  }
  for (const legion of everyLegion(server)) sendLegionInfo(server, legion);
}

/**
 * Number of resets that the player knows of. If the cities have fallen while he was offline, the next login shows it.
 */
const seenResetsOf = (player: Player, server: GameServer) =>
  player.slice('seenResets', () => ({ resets: resetsOf(server) }));

/** Whether the cities have fallen since the player was last online. The client shows that only once. */
export function resetAtLogin(server: GameServer, player: Player) {
  const seenResets = seenResetsOf(player, server);
  const showReset = seenResets.resets < resetsOf(server);
  seenResets.resets = resetsOf(server);
  return { showReset };
}

// Liberation of cities from the NPC legion

/** The player who won the last duel for each city. If the city is freed, he is the first choice for its liberator. */
const lastWinner = new WeakMap<City, number>();

onDuel((_server, city, _loser, winner) => {
  if (city.owner === NPC_LEGION && winner.player) lastWinner.set(city, winner.player);
});

onCity({
  /** When a legion frees a city from the NPC legion, remembers who did it: he and the legion can claim rewards. */
  ended(server, city, { attacker: legion, previousOwner, taken }) {
    const isFreed = taken && previousOwner === NPC_LEGION && isNormal(city.id);
    if (!isFreed) return;
    const liberator = liberatorOf(server, city, legion);
    city.freed = {
      legion,
      player: liberator?.uid ?? 0,
      rewarded: [],
      ...(liberator && { name: profileOf(liberator).name, head: portraitOf(liberator, server.now) }),
    };
  },
});

/**
 * The member of the legion who counts as a city's liberator: the winner of the last duel, or else any member with troops
 * in the city.
 */
function liberatorOf(server: GameServer, city: City, legion: number): Player | null {
  const candidateUids = [lastWinner.get(city) ?? 0, ...city.troops.map(({ player }) => player)];
  for (const uid of candidateUids) {
    const player = uid ? server.playerByUid(uid) : null;
    if (player && membershipOf(player).legion === legion) return player;
  }
  return null;
}

on('ProtoCityWar_CityWarGetDefNpcNumReq', (_request, { server }) => ({
  npcs: Object.fromEntries(everyCity(server).map(({ id, garrison }) => [id, garrison])),
}));

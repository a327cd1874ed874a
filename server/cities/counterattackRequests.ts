import { portraitOf } from '../player/frames';
import { numberSetting } from '../core/tables';
import { goldFor } from '../../src/events/counterattack/counterattackRules';
import { NPC_LEGION } from '../../src/worldmap/cityRules';
import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import { GOLD } from '../player/attributes';
import { type City, everyCity, isNormal, onCity } from './cities';
import { attackOf, changeAttack, cycleOf, isUnderWay, resetsOf } from './counterattack';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { membershipOf } from '../legion/legions';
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
import { translate } from '../core/translation';
import { resetCitiesWhenDue } from './cityResets';

// The counterattack as clients see it, the payment of its defenders, and who frees the cities afterwards. In a
// counterattack, NPC armies attack the cities in several rounds. `npcAttacks` sends the armies.
//
// After the last round, `payDefenders` pays the players for the groups that they have defeated. Some time later, all
// cities fall to the NPC legion (`cityResets`). Then legions free them again, and `ended` remembers who has freed each
// of them.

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
 * The member of the legion who counts as a city's liberator: the winner of the last duel, or else any member with
 * troops in the city.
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

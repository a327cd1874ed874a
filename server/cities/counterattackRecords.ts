import { numberSetting } from '../core/tables';
import { goldFor } from '../../src/events/counterattack/counterattackRules';
import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import { everyCity } from './cities';
import { attackOf, cycleOf, isUnderWay, resetsOf } from './counterattack';
import type { GameServer } from '../core/GameServer';
import { profileOf } from '../player/profile';
import { rankScores } from '../core/ranked';
import { levelOfServer, worldLevel } from '../lords/worldLevel';

// The counterattack as clients show it: its current round, and the gold that each defender has earned so far.

type State = Init<Reply<'ProtoCityWar_CityWarGetActInfoReq'>>;

/** Clients show a round as the current one from this many seconds before its start. */
const SECONDS_SHOWN_AHEAD = 900;

const MOST_DEFENDERS_SHOWN = 50;

const milliseconds = (seconds: number) => Math.round(seconds * 1000);
export const goldOf = (kills: number) => goldFor(kills, numberSetting);

/**
 * Number of groups that each player has defeated in the counterattack, by player uid. Includes battles that are not
 * over.
 */
export function killsOf(server: GameServer): Record<string, number> {
  const kills = { ...attackOf(server).kills };
  const armies = everyCity(server).flatMap(({ army }) => (army?.strikesBack ? [army] : []));
  for (const { defenders } of armies)
    for (const [uid, count] of Object.entries(defenders)) kills[uid] = (kills[uid] ?? 0) + count;
  return kills;
}

/** The counterattack for clients: its current round, and the gold that each defender has earned so far. */
export function stateOf(server: GameServer): State {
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

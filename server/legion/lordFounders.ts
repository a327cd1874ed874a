import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Job, SeatKind, seatsOf } from '../../src/legion/postRules';
import { attributesOf, POWER } from '../player/attributes';
import type { GameServer } from '../core/GameServer';
import { legionEntry, everyLegion, isLegionFull, leaderOf, legionOf, levelRow } from './legions';
import { addMember, removeFormerMembers, foundLegion, isNameFree } from './membership';
import { FIRST_LEGIONS, foundedLegionsOf, LATER_NAMES, nextFounders } from '../lords/founders';
import { computerPlayersOf } from '../lords/computerPlayers';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { everySecond } from '../core/seconds';
import { existingRow, row, setting } from '../core/tables';
import { sendLegionInfoToAll } from './legionList';
import { freePlaces, isDeserted, dismissForRoom } from './legionRoom';

// Founds the legions of computer players: the first ones in a new world, from the list `FIRST_LEGIONS`, and later ones
// when all others are nearly full. Each has a leader and members for its other posts. `lordLegions` says what computer
// players do in their legions.

const SIGN_COLOUR = '#ffe7b0';
/** If all legions together have fewer free places for new players, another legion is founded. */
const FEWEST_PLACES = 6;
/** Number of founders of a later legion: a leader, and a member for each other post. */
const FOUNDERS = 7;

/**
 * Founds the first legions of a new world, one in each step, as soon as the computer players for it exist.
 */
everySecond(function* (server) {
  let hasFounded = false;
  for (;;) {
    const founders = nextFounders(server).map((uid) => server.playerByUid(uid));
    const doAllExist = founders.every((founder) => founder !== null);
    if (!founders.length || !doAllExist) break;
    const { founded: index } = foundedLegionsOf(server);
    foundedLegionsOf(server).founded++;
    foundWith(server, founders, FIRST_LEGIONS[index]);
    hasFounded = true;
    // The next legion is founded in the next step, so that players do not wait for all of them.
    yield;
  }
  if (hasFounded) sendLegionInfoToAll(server);
});

const checkedServers = new WeakSet<GameServer>();

/**
 * Once after each start of the server, removes players who belong to another legion from the member lists. Otherwise
 * `placesForNewcomers` would count too few free places, and a needless legion would be founded.
 */
everySecond(function* (server) {
  if (checkedServers.has(server)) return;
  checkedServers.add(server);
  for (const { uid } of everyLegion(server)) {
    removeFormerMembers(server, uid);
    yield;
  }
});

/** Founds another legion when those of the computer players are nearly full. */
everySecond((server) => {
  const areFirstLegionsFounded = foundedLegionsOf(server).founded > 0 && !nextFounders(server).length;
  if (!areFirstLegionsFounded || placesForNewcomers(server) >= FEWEST_PLACES) return;
  const withoutLegion = computerPlayersOf(server).filter((player) => !legionOf({ server, player }));
  // There may be hundreds of legions. `tagFor` is slow, so it is called only for a new name.
  const usedNames = new Set(everyLegion(server).map((legion) => legion.name));
  const name = LATER_NAMES.find((candidate) => !usedNames.has(candidate) && tagFor(server, candidate));
  if (!name) return;
  if (withoutLegion.length < FOUNDERS) {
    // Computer players leave a deserted legion one by one, until there are enough founders.
    const deserted = everyLegion(server).find((legion) => isDeserted(server, legion));
    if (deserted) dismissForRoom(server, deserted);
    return;
  }
  const [, , notice] = FIRST_LEGIONS[everyLegion(server).length % FIRST_LEGIONS.length];
  foundWith(server, withoutLegion.slice(0, FOUNDERS), [name, tagFor(server, name)!, notice]);
  sendLegionInfoToAll(server);
});

/** Free places in legions that accept players of the level at which they can first join one. */
function placesForNewcomers(server: GameServer): number {
  const levelOfNewcomers = Number(row('FUNCTION_LV', FunctionManageIdx.LEGION)?.lv);
  return everyLegion(server)
    .filter((legion) => isComputerPlayer(leaderOf(legion)) && legionEntry(legion).level <= levelOfNewcomers)
    .reduce((sum, legion) => sum + Math.max(0, freePlaces(legion)), 0);
}

/** A free tag from three letters of the name. Undefined if there is none or another legion has the name. */
function tagFor(server: GameServer, name: string): string | undefined {
  const [first, ...others] = name.toUpperCase();
  return others
    .flatMap((second, i) => others.slice(i + 1).map((third) => first + second + third))
    .find((tag) => isNameFree(server, { name, tag }));
}

/** Founds a legion of computer players. The strongest one leads it, and the next ones get the other posts. */
function foundWith(server: GameServer, computerPlayers: Player[], [name, tag, notice]: readonly string[]): void {
  const index = everyLegion(server).length;
  const [leader, ...others] = computerPlayers.sort((a, b) => attributesOf(b)[POWER] - attributesOf(a)[POWER]);
  const legion = foundLegion(server, leader, { name, tag, flag: flagFor(index) });
  // Legions of computer players begin with the levels 1, 2 and 3 in turn.
  legion.level = 1 + (index % 3);
  Object.assign(legion, { notice, exp: existingRow('FACTION_LV', legion.level).exp });
  for (const computerPlayer of others) if (!isLegionFull(legion)) addMember(server, legion, computerPlayer);

  // Each post has seats of two kinds. They are filled as long as there are members, the highest posts first.
  const membersWithoutPost = others.filter(({ uid }) => legion.members[uid]);
  for (const job of [Job.DEPUTY, Job.CAPTAIN])
    for (const kind of [SeatKind.CONTRIBUTION, SeatKind.POWER])
      for (let site = 1; site <= seatsOf(levelRow(legion).jobnum, job); site++) {
        const computerPlayer = membersWithoutPost.shift();
        if (computerPlayer) Object.assign(legion.members[computerPlayer.uid], { job, kind, site });
      }
}

/** The flag "background:sign:colour" for the legion with this index. Each round of all backgrounds has other signs. */
function flagFor(index: number): string {
  // "background:colour,…"
  const backgrounds = splitList(setting(Setting.LEGION_FLAGS)).map((entry) => entry.split(':')[0]);
  const signs = splitList(setting(Setting.LEGION_SIGNS), ':');
  const round = Math.floor(index / backgrounds.length);
  const sign = signs[(index * 3 + round) % signs.length];
  return [backgrounds[index % backgrounds.length], sign, SIGN_COLOUR].join(':');
}

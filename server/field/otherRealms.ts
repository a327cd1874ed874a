import { cellCentre } from '../../src/fieldmap/grid';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { everySecond } from '../core/seconds';
import { heroUidOf } from '../heroes/heroes';
import { anyComputerPlayer } from '../lords/computerPlayers';
import { strangerUid } from '../lords/strangers';
import { strangerBy } from '../season/serverRankings';
import type { March } from './March';
import { Errand } from '../../src/fieldmap/rules';
import { ambushCellFor, pick, preyOf } from './computerTargets';
import { placeOfArea } from './land';
import { keyOf, placesOfHeroes } from './marchTeams';
import { marchesOn } from './marches';
import { computerTeams, marchOfComputerPlayer, sendTo, setOut } from './computerTeams';
import { REALMS, homeOf } from './realms';

// Teams of the neighbouring servers (realms) on the treasure map. They also raid players and lie in ambush. These
// servers are simulated: each of their teams is a copy of a team of this server, which `disguiseMarch` makes look like
// theirs.

/** Most teams of each neighbouring realm on the map at once. */
const MOST_TEAMS_OF_OTHER_REALM = 14;
/** Chance per second that one more of their teams sets out. */
const CHANCE_TO_SET_OUT = 0.15;
/** Chances that such a team raids a player or lies in ambush. Otherwise it does what teams of this server do. */
const CHANCE_TO_RAID = 0.04;
const CHANCE_OF_AMBUSH = 0.06;

/**
 * From time to time a team of a neighbouring realm sets out: to raid a player, into an ambush, or as other teams do.
 */
everySecond((server) => {
  const original = Math.random() < CHANCE_TO_SET_OUT && anyComputerPlayer(server, Math.random);
  if (!original) return;
  const realm = pick(REALMS.slice(1), Math.random)!;
  if (computerTeams(server, realm).length >= MOST_TEAMS_OF_OTHER_REALM) return;
  const march = marchOfOtherRealm(server, original, realm);
  if (!march.team.length || marchesOn(server)[march.key]) return;
  const chance = Math.random();
  const prey = chance < CHANCE_TO_RAID ? preyOf(server, march) : undefined;
  const isAmbush = chance > 1 - CHANCE_OF_AMBUSH;
  if (prey) sendTo(server, march, prey.target, Errand.GO, server.now);
  else if (isAmbush) sendTo(server, march, ambushCellFor(server, march), Errand.AMBUSH, server.now);
  else setOut(server, march, Math.random, server.now);
});

/** A march of a neighbouring realm, at its start area. Its team is a copy of that of `original`. */
function marchOfOtherRealm(server: GameServer, original: Player, realm: number): March {
  const march = disguiseMarch(marchOfComputerPlayer(original, server.now), realm);
  const home = placeOfArea(homeOf(realm));
  return Object.assign(march, { target: home, homeCell: home, at: cellCentre(home.x, home.y) });
}

/**
 * Makes the march of a computer player look like one of another realm (server): it gets the name, portrait and uids of
 * a computer player there.
 */
export function disguiseMarch(march: March, realm: number): March {
  const uid = strangerUid(realm, march.leader.uid);
  const { name, icon } = strangerBy(uid)!;
  const team = march.team.map((member) => ({ ...member, uid: heroUidOf(uid, member.uid) }));
  return Object.assign(march, {
    // The key of a march lists the uids of its heroes, which are new.
    key: keyOf({ heroes: placesOfHeroes(team.map((member) => member.uid)) }),
    leader: { ...march.leader, uid, name, head: icon, server: realm },
    team,
  });
}

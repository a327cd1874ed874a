import { BEST_CART } from '../../src/events/escortRules';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { anyComputerPlayer } from '../lords/computerPlayers';
import { isComputerPlayer } from '../core/uids';
import { everySecond } from '../core/seconds';
import { CONQUEST, teamOf } from '../heroes/teams';
import { isPeacefulPixel } from './land';
import { type March, placeAt } from './March';
import { marchByKey, marchesOf } from './marches';
import { marchOfComputerPlayer } from './computerTeams';
import { chase } from './marchWays';
import { escortLimits } from './escortTrade';
import { cartsOn, sendCart } from './carts';

// Computer players take part in the escorts: they send carts, and sometimes raid those of players.

/** Most carts of computer players at once, and the chance per second that one more sets out. */
const MOST_COMPUTER_CARTS = 15;
const CHANCE_TO_SET_OUT = 0.1;
/** Chance per second that a computer player attacks a certain cart of a player. */
const RAID_CHANCE = 1 / 2400;

everySecond((server) => {
  const carts = cartsOn(server);
  sendComputerCart(server, carts);
  for (const escort of carts) {
    const canBeRaided = !isComputerPlayer(escort.leader.uid) && escort.cart!.raids < escortLimits().perCart;
    if (canBeRaided && Math.random() < RAID_CHANCE) sendRaider(server, escort);
  }
});

/** From time to time a computer player sends a cart. */
function sendComputerCart(server: GameServer, carts: March[]): void {
  const computerCarts = carts.filter(({ leader }) => isComputerPlayer(leader.uid));
  if (computerCarts.length >= MOST_COMPUTER_CARTS || Math.random() >= CHANCE_TO_SET_OUT) return;
  const computerPlayer = anyComputerPlayer(server, Math.random);
  if (!computerPlayer || !isOpen(computerPlayer, FunctionManageIdx.EVENT_ESCORT)) return;
  const heroUids = teamOf(computerPlayer, CONQUEST).split(',');
  const hasCart = computerCarts.some(({ leader }) => leader.uid === computerPlayer.uid);
  if (hasCart || !heroUids[0]) return;
  const randomQuality = 1 + Math.floor(BEST_CART * Math.random());
  sendCart(server, computerPlayer, heroUids, randomQuality);
}

/** Sends the team of a computer player after a cart, unless the team is far too strong. */
function sendRaider(server: GameServer, escort: March): void {
  const computerPlayer = anyComputerPlayer(server, Math.random);
  const isInPeace = isPeacefulPixel(placeAt(escort, server.now));
  if (!computerPlayer || marchesOf(server, computerPlayer).length || isInPeace) return;
  const raider = marchOfComputerPlayer(computerPlayer, server.now);
  const isFair = raider.power < 2 * escort.power;
  if (raider.team.length && isFair && !marchByKey(server, raider.key)) chase(server, raider, escort, server.now);
}

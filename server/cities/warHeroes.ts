import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { runIn } from '../activities/schedule';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { Deed, onDeed } from '../tasks/deeds';

interface Feats {
  /** Start of the event, in server seconds. */
  start: number;
  kills: number;
}

/**
 * Number of soldiers that the player has defeated in city wars during the latest event that ranks players by this
 * number.
 */
export const warHeroOf = (player: Player): Feats => player.slice('warHero', () => ({ start: 0, kills: 0 }));

/**
 * Start of the running event that ranks players by defeated soldiers, in server seconds; undefined if there is none.
 */
export const warHeroesSince = (server: GameServer): number | undefined =>
  runIn({ server, now: server.now }, PanelManageIdx.ACTIVITY_CITY_WAR_RANK)?.start;

onDeed(Deed.KILLED_IN_WARS, ({ server, player }, kills) => {
  const start = warHeroesSince(server);
  if (!start) return;
  const feats = warHeroOf(player);
  if (feats.start !== start) Object.assign(feats, { start, kills: 0 });
  feats.kills += kills;
});

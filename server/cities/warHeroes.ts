import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { runIn } from '../activities/schedule';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { Deed, onDeed } from '../tasks/deeds';

interface Feats {
  /** Of the event, in server seconds. */
  start: number;
  kills: number;
}

/** What a lord has felled in the wars for cities since the last event for it began. */
export const warHeroOf = (player: Player): Feats => player.slice('warHero', () => ({ start: 0, kills: 0 }));

/** Of the event that goes on; nothing while there is none. */
export const warHeroesSince = (server: GameServer): number | undefined =>
  runIn({ server, now: server.now }, PanelManageIdx.ACTIVITY_CITY_WAR_RANK)?.start;

onDeed(Deed.KILLED_IN_WARS, ({ server, player }, kills) => {
  const start = warHeroesSince(server);
  if (!start) return;
  const own = warHeroOf(player);
  if (own.start !== start) Object.assign(own, { start, kills: 0 });
  own.kills += kills;
});

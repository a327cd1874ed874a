import { openStages } from '../../server/campaign/campaign';
import { Context } from '../../server/core/Context';
import type { GameServer } from '../../server/core/GameServer';
import type { Player } from '../../server/core/Player';
import { table } from '../../server/core/tables';
import { attributes, changeAll, FOOD, GOLD, LEVEL, SILVER, VIP_LEVEL } from '../../server/player/attributes';
import { SysGameConfig } from '../../src/core/SysGameConfig';

const RICH = 1e9;

/** One who can pay for whatever he taps. */
export function richPlayer(server: GameServer, account: string, level: number): Player {
  const player = server.login({ address: '' } as never, { passport: account, password: 'secret' } as never);
  const missing = level - attributes(player)[LEVEL];
  if (missing <= 0) return player;
  const wealth = { [GOLD]: RICH, [SILVER]: RICH, [FOOD]: RICH, [VIP_LEVEL]: 10 };
  changeAll(new Context(server, player), { ...wealth, [LEVEL]: missing });
  const cities = [...table('CITY').values()].filter(
    ({ id, openlv }) => id <= SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER && openlv <= level,
  );
  openStages(player, Math.max(...cities.map(({ id }) => id)), 1);
  return player;
}

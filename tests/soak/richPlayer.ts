import { openStages } from '../../server/campaign/campaign';
import { Context } from '../../server/core/Context';
import type { GameServer } from '../../server/core/GameServer';
import type { Player } from '../../server/core/Player';
import { answerRequest } from '../../server/core/handlers';
import { table } from '../../server/core/tables';
import { EQUIPMENT_PLACES, suitIsOpen } from '../../server/items/equipment';
import { isOpen } from '../../server/player/functions';
import { give } from '../../server/player/rewards';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { attributesOf, changeAttributes, FOOD, GOLD, LEVEL, SILVER, VIP_LEVEL } from '../../server/player/attributes';
import { SysGameConfig } from '../../src/core/SysGameConfig';
import { givePiece } from '../../server/items/equipmentRecords';
import { logInAs } from '../../server/testing/logInAs';

const RICH = 1e9;
/** The type of phantom cards in rewards. Such cards change how a hero looks. */
const PHANTOM_REWARD = 14;

/** Creates a player of this level who can pay for everything. */
export function richPlayer(server: GameServer, account: string, level: number): Player {
  const player = logInAs(server, account);
  const missing = level - attributesOf(player)[LEVEL];
  if (missing <= 0) return player;
  const wealth = { [GOLD]: RICH, [SILVER]: RICH, [FOOD]: RICH, [VIP_LEVEL]: 10 };
  changeAttributes(new Context(server, player), { ...wealth, [LEVEL]: missing });
  const cities = [...table('CITY').values()].filter(
    ({ id, openlv }) => id <= SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER && openlv <= level,
  );
  openStages(player, Math.max(...cities.map(({ id }) => id)), 1);
  giveCollection(new Context(server, player));
  return player;
}

/** Gives the player beasts, phantom cards, and one worn piece of equipment in every place, so that he can set gems. */
function giveCollection(context: Context): void {
  const { player } = context;
  if (isOpen(player, FunctionManageIdx.TEMPLE_GODBEAST))
    for (const { id, assembleItem } of [...table('HORSE').values()].slice(0, 2)) {
      give(context, assembleItem);
      answerRequest('ProtoPlayer_PlayerActiveMountReq', { mountId: id }, context);
    }
  for (const { id } of table('HERO_SkIN').values()) give(context, `${PHANTOM_REWARD}:${id}:1`);
  if (!suitIsOpen(player, 1)) return;
  for (const place of EQUIPMENT_PLACES) {
    const fits = [...table('ITEM').values()].find(
      ({ type, funid }) => type === GameDataConfig.ITEM_TYPE_EQUIP && Number(funid) === place,
    );
    if (fits) givePiece(context, fits.id).suit = 1;
  }
}

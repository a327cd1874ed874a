import { GameDataConfig } from '../../src/core/GameDataConfig';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { ITEM, pay } from '../player/rewards';
import { table } from '../core/tables';

const looks = () =>
  [...table('ITEM').values()].filter(({ type }) => type === GameDataConfig.ITEM_TYPE_CITY_LOOK).map(({ id }) => id);

/** City looks that a player owns, by item id. Every player has the first one. */
export const skinsOf = (player: Player) =>
  player.slice('citySkins', () => ({ worn: looks()[0], active: [looks()[0]] }));

/** The number of the look that the city wears, from 1. */
export const lookOf = (player: Player): number => looks().indexOf(skinsOf(player).worn) + 1;

on('ProtoPlayer_PlayerGetActivateBuildingSkinsReq', (_request, { player }) => ({
  activateBuildingSkinId: skinsOf(player).active,
}));

on('ProtoPlayer_PlayerActivateBuildingSkinReq', ({ skinId }, context) => {
  const { active } = skinsOf(context.player);
  need(looks().includes(skinId) && !active.includes(skinId));
  pay(context, `${ITEM}:${skinId}:1`);
  active.push(skinId);
  return { activateBuildingSkinId: active };
});

on('ProtoPlayer_PlayerSetBuildingSkinReq', ({ skinId }, { player }) => {
  const own = skinsOf(player);
  need(own.active.includes(skinId));
  own.worn = skinId;
  return { buildingSkinId: skinId };
});

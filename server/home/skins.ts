/*
 * Lets a player unlock city looks by spending their items, and choose which unlocked look the city
 * wears.
 */
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { ITEM, pay } from '../player/rewards';
import { table } from '../core/tables';

/**
 * The order of the item table matters: its first look is the default, and `lookOf` counts
 * positions here, so with looks 7, 9 and 12, wearing 9 gives 2.
 */
const allLooks = () =>
  [...table('ITEM').values()].filter(({ type }) => type === GameDataConfig.ITEM_TYPE_CITY_LOOK).map(({ id }) => id);

/** City looks that a player owns, by item id. Every player has the first one. */
export const skinsOf = (player: Player) =>
  player.slice('citySkins', () => ({ worn: allLooks()[0], active: [allLooks()[0]] }));

/** The number of the look that the city wears, from 1. */
export const lookOf = (player: Player): number => allLooks().indexOf(skinsOf(player).worn) + 1;

on('ProtoPlayer_PlayerGetActivateBuildingSkinsReq', (_request, { player }) => ({
  activateBuildingSkinId: skinsOf(player).active,
}));

on('ProtoPlayer_PlayerActivateBuildingSkinReq', ({ skinId }, context) => {
  const { active } = skinsOf(context.player);
  // Checked before paying, so that no item is spent on a look already unlocked.
  need(allLooks().includes(skinId) && !active.includes(skinId));
  // The price is one piece of the look's own item.
  pay(context, `${ITEM}:${skinId}:1`);
  active.push(skinId);
  return { activateBuildingSkinId: active };
});

on('ProtoPlayer_PlayerSetBuildingSkinReq', ({ skinId }, { player }) => {
  const skins = skinsOf(player);
  // Keeps `worn` among the unlocked looks. Unlocking alone does not change what the city wears.
  need(skins.active.includes(skinId));
  skins.worn = skinId;
  return { buildingSkinId: skinId };
});

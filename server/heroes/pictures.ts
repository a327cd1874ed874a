import { canRaise, nextLevel } from '../../src/hero/pictures/pictureRules';
import { onBonus } from '../player/bonuses';
import { on } from '../core/handlers';
import { heroesOf } from './heroes';
import { troopId, troopsOf, troopUid } from '../troops/troops';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { existingRow, row } from '../core/tables';
import { sendHeroProps } from './heroUpdates';

// The collection of pictures. Each picture of a hero or troop type gives all heroes a bonus, which grows with its
// level.

/**
 * Levels of the pictures in the player's collection, by uid of the hero and by id of the troop type. They give
 * attribute bonuses.
 */
interface Pictures {
  heroes: Record<string, number>;
  troops: Record<string, number>;
}

const HERO_PICTURE = 1;

function picturesOf(player: Player): Pictures {
  return player.slice('pictures', () => ({ heroes: {}, troops: {} }));
}

const starsOfLevel = (level: number) => level + 1;

/** Attributes that the pictures in the player's collection give all his heroes together. */
export function pictureTotals(player: Player): { atk: number; def: number; hp: number } {
  const { heroes: heroLevels, troops: troopLevels } = picturesOf(player);
  const pictures = [
    ...Object.entries(heroLevels).map(([uid, level]) => ({ unit: row('HERO', heroesOf(player)[uid]?.id), level })),
    ...Object.entries(troopLevels).map(([id, level]) => ({ unit: row('ARMY', id), level })),
  ];
  const totalOf = (column: 'pictureAtk' | 'pictureDef' | 'pictureMaxhp') =>
    pictures.reduce((total, { unit, level }) => total + bonusAtLevel(unit?.[column], level), 0);
  return { atk: totalOf('pictureAtk'), def: totalOf('pictureDef'), hp: totalOf('pictureMaxhp') };
}

/** Bonus of a picture for one attribute. The table lists it for each level: "atk_0_6,atk_0_12,…". */
function bonusAtLevel(bonuses: string | undefined, level: number): number {
  return Number((bonuses ?? '').split(',')[level]?.split('_')[2] ?? 0);
}

onBonus('heroes', (player) => {
  const { atk, def, hp } = pictureTotals(player);
  return `atk_0_${atk},def_0_${def},maxhp_0_${hp}`;
});

on('ProtoHero_HeroGetPictureInfoReq', (_request, { player }) => {
  const pictures = picturesOf(player);
  return {
    heroMap: Object.fromEntries(Object.entries(pictures.heroes).map(([uid, level]) => [uid, starsOfLevel(level)])),
    armyMap: Object.fromEntries(
      Object.entries(pictures.troops).map(([id, level]) => [troopUid(player, Number(id)), starsOfLevel(level)]),
    ),
  };
});

/** Adds the picture of a hero or troop type to the collection, or raises its level. */
on('ProtoHero_HeroUpgradePictureReq', ({ type, uid }, context) => {
  const { player } = context;
  const isHero = type === HERO_PICTURE;
  const key = isHero ? Number(uid) : troopId(player, Number(uid));
  const unit = isHero ? heroesOf(player)[key] : troopsOf(player)[key];
  const levels = picturesOf(player)[isHero ? 'heroes' : 'troops'];
  need(unit && canRaise(levels[key], unit.star));
  levels[key] = nextLevel(levels[key], existingRow(isHero ? 'HERO' : 'ARMY', unit.id));
  sendHeroProps(context, Object.values(heroesOf(player)));
  return { type, uid, star: starsOfLevel(levels[key]) };
});

on('ProtoHero_HeroGetPictureTotalPropReq', (_request, { player }) => pictureTotals(player));

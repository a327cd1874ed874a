import { seeded } from '../../src/core/seeded';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { SUIT_FUNCTIONS } from '../../src/items/equipRules';
import { equipmentOf, EQUIPMENT_PLACES, suitIsOpen, suitOf } from '../items/equipment';
import { isOpen } from '../player/functions';
import type { Player } from '../core/Player';
import { parseRewards } from '../player/rewards';
import { existingRow, memoize } from '../core/tables';
import { HIGHEST_LEVEL } from './lordLevels';
import { rollAttributes } from '../items/equipmentRecords';

// The equipment of computer players. A player can have several suits (sets of equipment), each with a piece in every
// place.

const BEST_QUALITY = 6;
const SECOND_SET_FROM = 25;
/** Each suit (set of equipment) of a computer player is as good as the one before was this many levels earlier. */
const LEVELS_PER_SUIT = 20;
/** The highest level to which a place for equipment in a suit can be raised. */
const HIGHEST_PLACE_LEVEL = 20;
/** Levels after which a computer player's places and gems are one level higher. */
const LEVELS_PER_PLACE_LEVEL = 3;
const LEVELS_PER_GEM_LEVEL = 8;
const GEMS = [1, 2, 3, 4, 5, 6];
const HIGHEST_GEM = 10;
const gemId = (kind: number, gemLevel: number) => 110_000 + 100 * kind + gemLevel;

/** The equipment that a row of `EQUIPRULE` lists: one item for each quality. */
const piecesFor = memoize((rule: number) => parseRewards(existingRow('EQUIPRULE', rule).equipid));

/**
 * The item of a set for this place and quality. The id of a row in `EQUIPRULE` has two digits: the set and the place.
 */
const pieceOfSet = (set: number, place: number, quality: number): number => piecesFor(10 * set + place)[quality - 1].id;

/** Quality of a computer player's equipment. At the highest level it is 4 or more. */
const qualityAt = (level: number, fortune: number): number =>
  Math.min(BEST_QUALITY, 1 + Math.floor((3 + 3 * fortune) * (level / HIGHEST_LEVEL)));

/**
 * Fills every open suit (set of equipment) of a computer player, strengthens its places and adds gems. A higher level
 * and a higher `fortune` (0 to 1) give better equipment.
 */
export function equip(computerPlayer: Player, lordLevel: number, fortune: number): void {
  const equipment = equipmentOf(computerPlayer);
  const openSuits = SUIT_FUNCTIONS.map((_, i) => i + 1).filter((suit) => suitIsOpen(computerPlayer, suit));
  for (const suit of openSuits) {
    // Later suits are weaker than earlier ones.
    const level = lordLevel - LEVELS_PER_SUIT * (suit - 1);
    const set = level < SECOND_SET_FROM ? 1 : 2;
    const placeLevel = Math.min(HIGHEST_PLACE_LEVEL, Math.floor(level / LEVELS_PER_PLACE_LEVEL));
    const gemLevel = Math.min(HIGHEST_GEM, Math.ceil(level / LEVELS_PER_GEM_LEVEL));
    const { levels, stones } = suitOf(computerPlayer, suit);

    for (const place of EQUIPMENT_PLACES) {
      const id = pieceOfSet(set, place, qualityAt(level, fortune));
      // Each place of each suit has a fixed uid, so that a better piece replaces the earlier one.
      const uid = (suit - 1) * EQUIPMENT_PLACES.length + place;
      const isNewPiece = equipment.pieces[uid]?.id !== id;
      if (isNewPiece)
        equipment.pieces[uid] = { uid, id, rolls: rollAttributes(id, seeded(computerPlayer.uid + uid)), suit };
      equipment.made = Math.max(equipment.made, uid);
      if (isOpen(computerPlayer, FunctionManageIdx.EQUIP_INTENSIFY)) levels[place] = placeLevel;
    }
    if (isOpen(computerPlayer, FunctionManageIdx.GEM)) for (const kind of GEMS) stones[kind] = gemId(kind, gemLevel);
  }
}

import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { payableSteps } from '../../src/core/payableSteps';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { intensifySteps } from '../../src/items/equipRules';
import { attributesOf, LEVEL } from '../player/attributes';
import { onBonus } from '../player/bonuses';
import type { Context } from '../core/Context';
import {
  equipmentOf,
  type Piece,
  placeOf,
  EQUIPMENT_PLACES,
  resonanceOf,
  suitIsOpen,
  suitOf,
  wornAt,
} from './equipment';
import { lordAttributes } from './equipmentAttributes';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { need } from '../core/Refusal';
import { countInBag, pay } from '../player/rewards';
import { numberSetting, row } from '../core/tables';
import { sendHeroProps } from '../heroes/heroUpdates';
import { sendPieces, suitRecord, suitRecordsOf } from './equipmentRecords';

// Requests for the equipment that the player wears: put items on and raise the levels of their places

onBonus('heroes', lordAttributes);

/**
 * Sends the suits, the changed items and the attributes of the heroes. Suits must be sent before the reply: the
 * client's handler of the reply already reads them.
 */
export function sendEquipment(context: Context, changed: readonly Piece[]): void {
  context.push('ProtoSmithy_SmithyGetQuickSaveEquipReq', suitRecordsOf(context.player));
  if (changed.length) sendPieces(context, changed);
  sendHeroStrength(context);
}

function sendHeroStrength(context: Context): void {
  sendHeroProps(context, Object.values(heroesOf(context.player)));
}

on('ProtoSmithy_SmithyGetQuickSaveEquipReq', (_request, { player }) => suitRecordsOf(player));

// Putting equipment on and taking it off

/** Puts some items into a suit, at most one for each place. They replace those that were worn there. */
on('ProtoSmithy_SmithyQuickSaveEquipReq', ({ equipId, suitId }, context) => {
  const { player } = context;
  need(suitIsOpen(player, suitId), Text.NOT_OPEN);
  const chosen = equipId.map((uid) => equipmentOf(player).pieces[uid]);
  need(chosen.length && chosen.every(Boolean));
  const hasOneForEachPlace = new Set(chosen.map(placeOf)).size === chosen.length;
  need(hasOneForEachPlace);
  const changed = new Set<Piece>();
  for (const piece of chosen) {
    const replaced = wornAt(player, suitId, placeOf(piece));
    if (replaced) {
      replaced.suit = 0;
      changed.add(replaced);
    }
    piece.suit = suitId;
    changed.add(piece);
  }
  sendEquipment(context, [...changed]);
  return { suitId, equips: suitRecord(player, suitId).equips };
});

on('ProtoSmithy_UninstallEquipmentReq', ({ equipUid }, context) => {
  const piece = equipmentOf(context.player).pieces[equipUid];
  need(piece?.suit);
  piece.suit = 0;
  sendEquipment(context, [piece]);
  return { equipUid };
});

// Levels of the places for equipment

function needIntensifyOpen({ player }: Context, suitId: number): void {
  need(suitIsOpen(player, suitId) && isOpen(player, FunctionManageIdx.EQUIP_INTENSIFY), Text.NOT_OPEN);
}

/**
 * Raises places of a suit, such as that of the weapon, by up to `count` levels each, as far as the player can pay. The
 * levels strengthen every item that is worn there.
 */
function intensify(context: Context, suit: number, places: readonly number[], count: number): void {
  const { player } = context;
  const { levels } = suitOf(player, suit);
  const highestLevel = numberSetting(Setting.LEVELS_PER_PLAYER_LEVEL) * attributesOf(player)[LEVEL];
  // Each step raises one place by one level.
  const possibleSteps = intensifySteps({ suit, levels, places, levelsToAdd: count, highestLevel }, (id) =>
    row('EQUIPPOSITION', id),
  );
  need(possibleSteps.flat().length, Text.HIGHEST_LEVEL);
  const paidSteps = payableSteps(possibleSteps, (id) => countInBag(player, id));
  need(paidSteps.length, Text.NOT_ENOUGH);
  pay(context, paidSteps.map(({ cost }) => cost).join(','));
  for (const { place, level: newLevel } of paidSteps) levels[place] = newLevel;
  sendHeroStrength(context);
}

/** Raises one place of a suit by one or five levels. */
on('ProtoSmithy_IntensifyOnePartReq', ({ suitId, partId, count }, context) => {
  needIntensifyOpen(context, suitId);
  need(EQUIPMENT_PLACES.includes(partId) && (count === 1 || count === 5));
  intensify(context, suitId, [partId], count);
  return {
    suitId,
    partId,
    partLevel: suitOf(context.player, suitId).levels[partId],
    resonanceLevel: resonanceOf(context.player, suitId),
  };
});

/** Raises every place with an item by one level. */
on('ProtoSmithy_IntensifyAllPartReq', ({ suitId }, context) => {
  needIntensifyOpen(context, suitId);
  const { player } = context;
  const worn = EQUIPMENT_PLACES.filter((place) => wornAt(player, suitId, place));
  need(worn.length, Text.WEAR_FIRST);
  intensify(context, suitId, worn, 1);
  return { quickEquip: suitRecord(player, suitId) };
});

import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Text } from '../../src/core/texts';
import { forgeChances, setOf } from '../../src/items/equipRules';
import type { Context } from '../core/Context';
import { equipmentOf, givePiece, placeOf, rolledProps, sendPieces } from './equipment';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, ITEM, countInBag, pay, parseRewards } from '../player/rewards';
import { row } from '../core/tables';

const MERGE_ONE = 1;
const MERGE_ALL_OF_A_QUALITY = 2;

const baseOf = (material: number) => Math.floor(material / 10) * 10;

/** Chooses the quality of a forged item at random. `chances` holds the chance of each quality. */
function drawQuality(chances: Record<number, number>): number {
  const qualities = Object.keys(chances)
    .map(Number)
    .filter((quality) => chances[quality] > 0);
  let luck = Math.random();
  return qualities.find((quality) => (luck -= chances[quality]) < 0) ?? qualities.at(-1) ?? 0;
}

on('ProtoSmithy_SmithyForgingEquipReq', ({ equipId, items }, context) => {
  const rule = row('EQUIPRULE', equipId);
  need(rule && Number(row('EQUIPSUIT', Math.floor(equipId / 10))?.open));
  const needed = parseRewards(rule.rules);
  need(items.length === needed.length && needed.every(({ id }, i) => items[i] > id && baseOf(items[i]) === id));
  const materials = needed.map(({ count }, i) => ({
    id: items[i],
    quality: row('ITEM', items[i])?.quality ?? 0,
    count,
  }));
  const quality = drawQuality(forgeChances(rule.weight, materials));
  const made = parseRewards(rule.equipid).find(({ id }) => Number(row('ITEM', id)?.quality) === quality);
  need(made);
  pay(context, materials.map(({ id, count }) => `${ITEM}:${id}:${count}`).join(','));
  const piece = givePiece(context, made.id);
  return { equipId: piece.id, equipUid: piece.uid, prop: rolledProps(piece) };
});

/**
 * Takes an item of equipment apart. The player gets half of the materials that forging it needs, in the item's quality.
 */
on('ProtoSmithy_DecomposeEquipmentReq', ({ equipUid }, context) => {
  const pieces = equipmentOf(context.player).pieces;
  const piece = pieces[equipUid];
  need(piece);
  need(!piece.suit, Text.STILL_WORN);
  const quality = Number(row('ITEM', piece.id)?.quality);
  const material = parseRewards(row('EQUIPRULE', setOf(piece.id) * 10 + placeOf(piece))?.rules ?? '').map(
    ({ id, count }) => ({ itemId: id + quality, num: Math.ceil(count / 2) }),
  );
  delete pieces[equipUid];
  sendPieces(context, [piece]);
  give(context, material.map(({ itemId, num }) => `${ITEM}:${itemId}:${num}`).join(','));
  return { material };
});

// Merging materials and gems

/** Merges materials of the next lower quality into `material`, at most `most` times. Returns how many were made. */
function mergeMaterial(context: Context, material: number, most: number): number {
  const [lower] = parseRewards(row('ITEM', material)?.data ?? '');
  const count = lower ? Math.min(most, Math.floor(countInBag(context.player, lower.id) / lower.count)) : 0;
  if (!count) return 0;
  pay(context, `${ITEM}:${lower.id}:${lower.count * count}`);
  give(context, `${ITEM}:${material}:${count}`);
  return count;
}

/**
 * Merges materials: makes one piece, as many as possible of one quality, or as many as possible of all qualities up to
 * the highest.
 */
on('ProtoSmithy_SmithySynthesisReq', ({ type, superiorId }, context) => {
  need(Number(row('ITEM', superiorId)?.type) === GameDataConfig.ITEM_TYPE_EQUIP_MATERIAL);
  const isUpwards = type !== MERGE_ONE && type !== MERGE_ALL_OF_A_QUALITY;
  const targets = isUpwards
    ? Array.from({ length: GameDataConfig.MAX_EQUIP_QUALITY - 1 }, (_, i) => baseOf(superiorId) + i + 2)
    : [superiorId];
  need(superiorId !== baseOf(superiorId) || isUpwards);
  const countsBefore = targets.map((id) => countInBag(context.player, id));
  for (const id of targets) mergeMaterial(context, id, type === MERGE_ONE ? 1 : Infinity);
  const material = targets
    .map((itemId, i) => ({ itemId, num: countInBag(context.player, itemId) - countsBefore[i] }))
    .filter(({ num }) => num > 0);
  need(material.length, Text.TOO_FEW_TO_MERGE);
  return { material };
});

on('ProtoSmithy_SmithyStoneCombineReq', ({ bool, superiorId, lowerId }, context) => {
  const cost = parseRewards(row('STONECOMBINE', superiorId)?.cost ?? '');
  need(cost.some(({ id }) => id === lowerId));
  const affordable = Math.min(...cost.map(({ id, count }) => Math.floor(countInBag(context.player, id) / count)));
  need(affordable > 0, Text.NOT_ENOUGH);
  const count = bool === 'true' ? affordable : 1;
  pay(context, cost.map((one) => `${one.type}:${one.id}:${one.count * count}`).join(','));
  give(context, `${ITEM}:${superiorId}:${count}`);
  return { Id: superiorId, count, material: [{ itemId: superiorId, num: count }] };
});

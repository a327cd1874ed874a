import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Text } from '../../src/core/texts';
import { forgeChances } from '../../src/items/equipRules';
import { equipmentOf, placeOf } from './equipment';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, ITEM, countInBag, pay, parseRewards, multiplyRewards } from '../player/rewards';
import { row } from '../core/tables';
import { setOf } from '../../src/items/setBonuses';
import { givePiece, rolledProps, sendPieces } from './equipmentRecords';

// The smithy forges equipment from materials and takes it apart again. It also merges materials and gems into better
// ones.

const MERGE_ONE = 1;
const MERGE_ALL_OF_A_QUALITY = 2;

/** Id of a material without its quality, which is the last digit. */
const baseOf = (material: number) => Math.floor(material / 10) * 10;

/**
 * Forges an item of equipment. The player chooses a quality for each material (`items`). Better materials make a better
 * item more likely.
 */
on('ProtoSmithy_SmithyForgingEquipReq', ({ equipId, items }, context) => {
  const rule = row('EQUIPRULE', equipId);
  const set = Math.floor(equipId / 10);
  need(rule && Number(row('EQUIPSUIT', set)?.open));

  const neededMaterials = parseRewards(rule.rules);
  const areRightMaterials = neededMaterials.every(({ id }, i) => items[i] > id && baseOf(items[i]) === id);
  need(items.length === neededMaterials.length && areRightMaterials);
  const materials = neededMaterials.map(({ count }, i) => ({
    id: items[i],
    quality: row('ITEM', items[i])?.quality ?? 0,
    count,
  }));

  const chances = forgeChances(rule.weight, materials);
  const qualities = Object.keys(chances)
    .map(Number)
    .filter((possible) => chances[possible] > 0);
  let luck = Math.random();
  const quality = qualities.find((possible) => (luck -= chances[possible]) < 0) ?? qualities.at(-1) ?? 0;
  const forged = parseRewards(rule.equipid).find(({ id }) => Number(row('ITEM', id)?.quality) === quality);
  need(forged);

  pay(context, materials.map(({ id, count }) => `${ITEM}:${id}:${count}`).join(','));
  const piece = givePiece(context, forged.id);
  return { equipId: piece.id, equipUid: piece.uid, prop: rolledProps(piece) };
});

/**
 * Takes an item of equipment apart. The player gets half of the materials that forging it needs, in the item's quality.
 */
on('ProtoSmithy_DecomposeEquipmentReq', ({ equipUid }, context) => {
  const { pieces } = equipmentOf(context.player);
  const piece = pieces[equipUid];
  need(piece);
  need(!piece.suit, Text.STILL_WORN);
  const quality = Number(row('ITEM', piece.id)?.quality);
  const forgingRule = row('EQUIPRULE', setOf(piece.id) * 10 + placeOf(piece));
  const material = parseRewards(forgingRule?.rules ?? '').map(({ id, count }) => ({
    itemId: id + quality,
    num: Math.ceil(count / 2),
  }));
  delete pieces[equipUid];
  sendPieces(context, [piece]);
  give(context, material.map(({ itemId, num }) => `${ITEM}:${itemId}:${num}`).join(','));
  return { material };
});

/**
 * Merges materials: makes one piece, as many as possible of one quality, or as many as possible of all qualities up to
 * the highest.
 */
on('ProtoSmithy_SmithySynthesisReq', ({ type, superiorId }, context) => {
  need(Number(row('ITEM', superiorId)?.type) === GameDataConfig.ITEM_TYPE_EQUIP_MATERIAL);
  const mergesAllQualities = type !== MERGE_ONE && type !== MERGE_ALL_OF_A_QUALITY;
  // Quality 1 cannot be made. The lowest quality comes first, because its results can be merged again.
  const targets = mergesAllQualities
    ? Array.from({ length: GameDataConfig.MAX_EQUIP_QUALITY - 1 }, (_, i) => baseOf(superiorId) + i + 2)
    : [superiorId];
  const hasQuality = superiorId !== baseOf(superiorId);
  need(hasQuality || mergesAllQualities);

  const countsBefore = targets.map((id) => countInBag(context.player, id));
  for (const id of targets) {
    // The material of the next lower quality, and how much of it one piece needs.
    const [lower] = parseRewards(row('ITEM', id)?.data ?? '');
    const affordable = lower ? Math.floor(countInBag(context.player, lower.id) / lower.count) : 0;
    const count = type === MERGE_ONE ? Math.min(1, affordable) : affordable;
    if (!count) continue;
    pay(context, `${ITEM}:${lower.id}:${lower.count * count}`);
    give(context, `${ITEM}:${id}:${count}`);
  }

  const material = targets
    .map((itemId, i) => ({ itemId, num: countInBag(context.player, itemId) - countsBefore[i] }))
    .filter(({ num }) => num > 0);
  need(material.length, Text.TOO_FEW_TO_MERGE);
  return { material };
});

/** Merges gems of a level into one gem of the next level, or into as many as the player can pay (`bool`). */
on('ProtoSmithy_SmithyStoneCombineReq', ({ bool: asManyAsPossible, superiorId, lowerId }, context) => {
  const cost = row('STONECOMBINE', superiorId)?.cost ?? '';
  const costs = parseRewards(cost);
  need(costs.some(({ id }) => id === lowerId));
  const affordable = Math.min(...costs.map(({ id, count }) => Math.floor(countInBag(context.player, id) / count)));
  need(affordable > 0, Text.NOT_ENOUGH);
  const count = asManyAsPossible === 'true' ? affordable : 1;
  pay(context, multiplyRewards(cost, count));
  give(context, `${ITEM}:${superiorId}:${count}`);
  return { Id: superiorId, count, material: [{ itemId: superiorId, num: count }] };
});

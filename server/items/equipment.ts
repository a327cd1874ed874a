import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import {
  intensifyRowId,
  readSetBonuses,
  resonanceLevel,
  resonanceRowId,
  setBonuses,
  SUIT_FUNCTIONS,
} from '../../src/items/equipRules';
import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import type { Player } from '../core/Player';
import { ITEM, onItemType } from '../player/rewards';
import { numberSetting, memoize, row, table } from '../core/tables';

export interface Piece {
  uid: number;
  id: number;
  /** Random attributes as attribute texts. A fifth field of 1 marks the highest possible value. */
  rolls: string[];
  /** Number of the suit (set of equipment) in which the item is worn, 0 for none. */
  suit: number;
}

interface Suit {
  /** Level of each place for equipment, by the number of the place. */
  levels: Record<string, number>;
  /** Ids of the gems, by kind. */
  stones: Record<string, number>;
}

interface Equipment {
  made: number;
  pieces: Record<string, Piece>;
  suits: Record<string, Suit>;
}

export type BagEntry = Init<Reply<'ProtoItem_ItemGetItemInfoReq'>['itemInfoResp'][number]>;
type SuitRecord = Init<Reply<'ProtoSmithy_SmithyGetQuickSaveEquipReq'>['quickEquip'][number]>;

export const EQUIPMENT_PLACES = Array.from({ length: GameDataConfig.LORD_EQUIPPOSITION_COUNT }, (_, i) => i + 1);
const NO_ATTRIBUTE = '-1';

export function equipmentOf(player: Player): Equipment {
  return player.slice('equipment', () => ({ made: 0, pieces: {}, suits: {} }));
}

export function suitOf(player: Player, id: number): Suit {
  return (equipmentOf(player).suits[id] ??= { levels: {}, stones: {} });
}

export function suitIsOpen(player: Player, suit: number): boolean {
  return !!SUIT_FUNCTIONS[suit - 1] && isOpen(player, SUIT_FUNCTIONS[suit - 1]);
}

function openSuits(player: Player): number[] {
  return SUIT_FUNCTIONS.map((_, i) => i + 1).filter((suit) => suitIsOpen(player, suit));
}

export function placeOf(piece: Piece): number {
  return Number(row('ITEM', piece.id)?.funid);
}

export function wornAt(player: Player, suit: number, place: number): Piece | undefined {
  return Object.values(equipmentOf(player).pieces).find((piece) => piece.suit === suit && placeOf(piece) === place);
}

/** Items worn in a suit, in the order of their places. */
const wornIn = (player: Player, suit: number): Piece[] =>
  Object.values(equipmentOf(player).pieces)
    .filter((piece) => piece.suit === suit)
    .sort((a, b) => placeOf(a) - placeOf(b));

/** Resonance level of a suit. An incomplete suit has none. */
export function resonanceOf(player: Player, suit: number): number {
  if (wornIn(player, suit).length < EQUIPMENT_PLACES.length) return 0;
  return resonanceLevel(
    suit,
    Object.values(suitOf(player, suit).levels),
    numberSetting(Setting.RESONANCE_FACTOR),
    (id) => row('EQUIPRELATION', id),
  );
}

/** Gives one item of equipment and returns it, for replies that contain its attributes. */
export function givePiece(context: Context, id: number): Piece {
  context.given.push(`${ITEM}:${id}:1`);
  return newPiece(context, id);
}

/** Creates an item with random attributes and sends it to the client. */
function newPiece(context: Context, id: number): Piece {
  const equipment = equipmentOf(context.player);
  const piece: Piece = { uid: ++equipment.made, id, rolls: rollAttributes(id), suit: 0 };
  equipment.pieces[piece.uid] = piece;
  sendPieces(context, [piece]);
  return piece;
}

onItemType(GameDataConfig.ITEM_TYPE_EQUIP, (context, id, count) => {
  for (let i = 0; i < count; i++) newPiece(context, id);
});

/**
 * Chooses the random attributes of an item: one for each group after the ";" of its `data`. No row of a group is chosen
 * twice.
 */
export function rollAttributes(id: number, random = Math.random): string[] {
  const rowsLeft = new Map<string, ReturnType<typeof groupRows>>();
  return splitList((row('ITEM', id)?.data ?? '').split(';')[1]).flatMap((group) => {
    if (!rowsLeft.has(group)) rowsLeft.set(group, groupRows(group));
    const rows = rowsLeft.get(group)!;
    const [drawn] = rows.splice(Math.floor(random() * rows.length), 1);
    if (!drawn || drawn.property === NO_ATTRIBUTE) return [];
    const [min, max] = drawn.percent.split(':').map(Number);
    const value = min + Math.floor(random() * (max - min + 1));
    return [`${drawn.property}_${value}_0_${drawn.range}${value === max ? '_1' : ''}`];
  });
}

function groupRows(group: string) {
  return [...table('RATEPROP').values()].filter((one) => String(one.gp) === group);
}

const bonusesOfSet = memoize((set: number) => readSetBonuses(row('EQUIPSUIT', set)?.prop ?? ''));

/** Attributes that all open suits give to each of the player's heroes. */
export function lordAttributes(player: Player): string {
  const texts: unknown[] = [];
  const bestQualities = new Map<string, number>();
  for (const suit of openSuits(player)) {
    const worn = wornIn(player, suit);
    const { levels, stones } = suitOf(player, suit);
    for (const piece of worn) {
      const level = row('EQUIPPOSITION', intensifyRowId(suit, levels[placeOf(piece)] ?? 0)) as
        | Record<string, unknown>
        | undefined;
      texts.push(
        String(row('ITEM', piece.id)?.data).split(';')[0],
        ...rolledProps(piece).map(({ prop }) => prop),
        level?.[`prop${placeOf(piece)}`],
      );
    }
    for (const gem of Object.values(stones)) texts.push(row('ITEM', gem)?.data);
    texts.push(row('EQUIPRELATION', resonanceRowId(suit, resonanceOf(player, suit)))?.prop);
    for (const { set, quality, num } of setBonuses(
      worn.map(({ id }) => ({ itemId: id, quality: Number(row('ITEM', id)?.quality) })),
    )) {
      bestQualities.set(`${set}:${num}`, Math.max(quality, bestQualities.get(`${set}:${num}`) ?? 0));
    }
  }
  // If several suits have the same set bonus, only the best one counts.
  for (const [key, quality] of bestQualities) {
    const [set, num] = key.split(':').map(Number);
    texts.push(...(bonusesOfSet(set)[quality]?.[num] ?? []));
  }
  return texts.filter(Boolean).join(',');
}

// Equipment in messages to the client

export function pieceEntry(player: Player, piece: Piece): BagEntry {
  return {
    itemType: ITEM,
    itemId: piece.id,
    num: 1,
    equipUid: piece.uid,
    equipWear: Number(piece.suit > 0),
    tab: piece.suit,
    propStr: piece.rolls.join(','),
    equipIntensufy: piece.suit ? (suitOf(player, piece.suit).levels[placeOf(piece)] ?? 0) : 0,
  };
}

/** Sends changed items. Those that the player no longer has get the count 0. */
export function sendPieces(context: Context, changed: readonly Piece[]): void {
  const { player } = context;
  const { pieces } = equipmentOf(player);
  context.push('ProtoItem_ItemUpdateReq', {
    itemInfo: changed.map((piece) => ({ ...pieceEntry(player, piece), num: Number(!!pieces[piece.uid]) })),
  });
}

export function rolledProps(piece: Piece): { prop: string; isMax: number }[] {
  return piece.rolls.map((roll) => ({
    prop: roll.split('_').slice(0, 4).join('_'),
    isMax: Number(roll.split('_')[4] ?? 0),
  }));
}

export function suitRecord(player: Player, suitId: number): SuitRecord {
  const { levels, stones } = suitOf(player, suitId);
  const worn = wornIn(player, suitId);
  return {
    suitId,
    resonaceLevel: resonanceOf(player, suitId),
    partInfo: levels,
    stoneIds: stones,
    equips: Object.fromEntries(
      worn.map((piece) => [
        placeOf(piece),
        { equipUid: piece.uid, itemId: piece.id, part: placeOf(piece), tab: suitId, prop: rolledProps(piece) },
      ]),
    ),
  };
}

export function suitRecordsOf(player: Player): { quickEquip: SuitRecord[] } {
  return { quickEquip: openSuits(player).map((suit) => suitRecord(player, suit)) };
}

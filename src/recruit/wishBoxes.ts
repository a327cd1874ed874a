import { GameDataConfig } from '../core/GameDataConfig';
import {
  type Gate,
  type PoolPlayer,
  type PoolTables,
  Unlock,
  isHeroInPool,
  isTroopInPool,
  chosenFor,
} from './poolEntries';
import { isTroopPool } from './poolRules';
import { PubTab } from './PubTab';

// Heroes and troop types for which a player can wish. A box holds those of one grade. Each slot for a wish accepts the
// candidates from one or several boxes.

/**
 * At some recruit levels the player chooses a hero permanently. Selects which heroes a wish box contains for such a
 * level: the chosen ones, the remaining candidates, or all candidates.
 */
export enum Choice {
  CHOSEN = 0,
  NOT_CHOSEN_YET = 1,
  ALL = 2,
}

/**
 * Ids of the boxes. A box holds the heroes or troop types of one grade for which the player can wish. The pool of the
 * gods has a table of its own, so its ids occur twice.
 */
export const BoxId = {
  SENIOR_SS: 1,
  SENIOR_S: 2,
  SENIOR_SSS: 3,
  GOD_SSS: 2,
  GOD_SS: 3,
  TROOPS_A: 4,
  TROOPS_S: 5,
  TROOPS_SS: 6,
  SENIOR_TROOPS_S: 7,
  SENIOR_TROOPS_SS: 8,
  SENIOR_TROOPS_SSS: 9,
} as const;

/** Boxes with the candidates for each wish slot of a pool. */
export const BOX_OF_SLOT: Partial<Record<PubTab, readonly (readonly number[])[]>> = {
  [PubTab.Senior]: [[BoxId.SENIOR_S], [BoxId.SENIOR_SS], [BoxId.SENIOR_SS], [BoxId.SENIOR_SSS]],
  [PubTab.God]: [[BoxId.GOD_SSS, BoxId.GOD_SS]],
  [PubTab.Army_Normal]: [[BoxId.TROOPS_A], [BoxId.TROOPS_S], [BoxId.TROOPS_SS]],
  [PubTab.Army_Senior]: [[BoxId.SENIOR_TROOPS_S], [BoxId.SENIOR_TROOPS_SS], [BoxId.SENIOR_TROOPS_SSS]],
};

/**
 * Heroes or troop types that the player can wish for, by the id of their box (a box holds the candidates of one grade).
 * Null for a pool without wishes. `choice` selects which heroes count where the player chooses one permanently.
 */
export function wishBoxes(
  tables: PoolTables,
  player: PoolPlayer,
  tab: PubTab,
  choice = Choice.CHOSEN,
): Map<number, number[]> | null {
  const boxesBySlot = BOX_OF_SLOT[tab];
  if (!boxesBySlot) return null;
  const boxesOfPool = boxesBySlot.flat();
  const candidates = isTroopPool(tab) ? troopCandidates(tables, player) : heroCandidates(tables, player, tab, choice);
  const idsByBox = new Map<number, number[]>();
  for (const { box, id } of candidates) {
    if (!boxesOfPool.includes(box)) continue;
    const idsInBox = idsByBox.get(box) ?? [];
    if (!idsInBox.includes(id)) idsByBox.set(box, [...idsInBox, id]);
  }
  return idsByBox;
}

/** A hero or troop type that the player can wish for, and the id of its box. */
interface Candidate {
  box: number;
  id: number;
}

const troopCandidates = (tables: PoolTables, player: PoolPlayer): Candidate[] =>
  tables.wishes
    .filter(({ item: troop, armyunlock }) => isTroopInPool(armyunlock, troop, tables, player))
    .map(({ box, item: troop }) => ({ box, id: troop }));

/**
 * Heroes that the player can wish for. The pool of the gods has a table of its own, which names them as rewards
 * "type:id:count" instead of by their id.
 */
function heroCandidates(tables: PoolTables, player: PoolPlayer, tab: PubTab, choice: Choice): Candidate[] {
  const rows =
    tab === PubTab.God
      ? tables.godWishes.map((row) => ({ ...row, hero: heroOf(String(row.item)) }))
      : tables.wishes.map((row) => ({ ...row, hero: Number(row.item) }));
  return rows.flatMap((row) => heroesOfWishRow(row, tables, player, choice).map((id) => ({ box: row.box, id })));
}

/** Id of the hero in a reward "type:id:count"; 0 if it is no hero. */
function heroOf(entry: string): number {
  const [type, id] = entry.split(':').map(Number);
  return GameDataConfig.formatCostType(type) === GameDataConfig.COST_TYPE_HERO ? id : 0;
}

/**
 * Heroes that a table row adds to its wish box. Some rows mean a hero whom the player chooses permanently. `choice`
 * says whether such a row adds the chosen hero, all candidates, or only those who are not chosen yet.
 */
function heroesOfWishRow(
  row: Gate & { hero: number },
  tables: PoolTables,
  player: PoolPlayer,
  choice: Choice,
): number[] {
  const isInPool = (hero: number) => !!hero && isHeroInPool(row, hero, player);
  const isPlayersChoice = row.unlock === Unlock.PLAYERS_CHOICE;
  if (!isPlayersChoice) return [row.hero].filter(isInPool);
  if (choice === Choice.CHOSEN) return [chosenFor(tables, player, Number(row.lv))].filter(isInPool);
  // All candidates join the pool at the same time as the hero that the row names.
  if (!isInPool(row.hero)) return [];
  const { optional: chosenHeroes } = player;
  return tables.candidates.filter((id) => choice === Choice.ALL || !chosenHeroes.includes(id));
}

import { ResConfig } from '../../core/ResConfig';
import type { UiOf } from '../../engine/ui/UiComponent';
import { FULL_HEALTH } from '../expedition/expeditionRules';
import { showEnemy } from '../figures';
import { iconOf, textPropsByNum } from './huntBuffs';
import { CellKind, type Cell } from './huntRules';
import { InstanceXBLogic } from './InstanceXBLogic';
import type { Pages } from './SmallMap';

export type CellView = UiOf<'FuBen/hunt_row.n17_item'>;

/** Display states of a cell (pages of its controller `states`). */
enum CellPage {
  GROUND,
  CHEST,
  ENEMY,
  NOTHING,
  CHEST_OPENED,
  ENEMY_BEATEN,
  BUFF,
  SHOP,
  SHOP_VISITED,
}

const CELL_PAGES: Record<CellKind, Pages> = {
  [CellKind.GROUND]: { open: CellPage.GROUND, done: CellPage.GROUND },
  [CellKind.ENEMY]: { open: CellPage.ENEMY, done: CellPage.ENEMY_BEATEN },
  [CellKind.CHEST]: { open: CellPage.CHEST, done: CellPage.CHEST_OPENED },
  [CellKind.BUFF]: { open: CellPage.BUFF, done: CellPage.BUFF },
  [CellKind.SHOP]: { open: CellPage.SHOP, done: CellPage.SHOP_VISITED },
};

interface Place {
  floor: number;
  column: number;
  /** Whether the player enters this row next. */
  isFrontRow: boolean;
}

/** Draws what a cell of the ruins holds: enemies, a chest, a buff, a shop or only ground. */
export function drawContent(cell: CellView, content: Cell | null, { floor, column, isFrontRow }: Place): void {
  if (!content) {
    cell.setPage('states', CellPage.NOTHING);
    return;
  }
  const { picture, kind, parameter } = content;
  const { m_fbData: map, m_nextData: unseenMove } = InstanceXBLogic.inst;
  cell.getChild('lod_bg').url = ResConfig.getXunbaoBgIcon(picture);
  const isEnemy = kind === CellKind.ENEMY;
  // If the player's last move, which is still to be shown, leads into this cell, he has beaten the enemies there.
  const isJustBeaten = isEnemy && isFrontRow && column === unseenMove?.fbData?.index;
  const isDone = map!.isResolved(floor, column) || isJustBeaten;
  const { open, done } = CELL_PAGES[kind];
  cell.setPage('states', isDone ? done : open);
  if (isEnemy) drawEnemy(cell, parameter, isFrontRow ? healthInFront(column) : FULL_HEALTH);
  if (kind === CellKind.BUFF) {
    cell.getChild('loader_buff').url = iconOf(parameter);
    cell.getChild('text_buff').text = textPropsByNum(parameter);
  }
}

/** Health of the enemies in a cell of the front row. They keep the wounds of battles that the player has lost. */
function healthInFront(column: number): number {
  const team = InstanceXBLogic.inst.m_MapNpcHp.get(column);
  return team?.heros.length ? team.hpPercent : FULL_HEALTH;
}

/** Draws a group of enemies by its leader, with its health. */
function drawEnemy(cell: CellView, group: number, health: number): void {
  // "name|hero id"
  const [name, leader] = (InstanceXBLogic.inst.m_MapNpcDesc.get(group) ?? '').split('|');
  // The last digit of a group's id is its strength, which has a colour.
  cell.setPage('c_color', group % 10);
  cell.getChild('txt_name').text = name;
  if (leader) showEnemy(cell.getChild('loader_npc'), leader);
  const healthBar = cell.getChild('n49');
  healthBar.max = FULL_HEALTH;
  healthBar.value = health;
}

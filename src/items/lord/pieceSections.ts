import { Text } from '../../core/texts';
import { ComFunConfig } from '../../core/ComFunConfig';
import { EquipData } from '../EquipData';
import { EquipDetailData, type ShownPiece } from './lordRecords';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { UiList } from '../../engine/ui/UiList';
import type { UiOf } from '../../engine/ui/UiComponent';
import { intensifyRowId } from '../equipRules';
import { itemRow } from '../itemRow';
import { setOf } from '../setBonuses';
import { splitList } from '../../core/splitList';

// The sections in the window of a piece of equipment: its own attributes, the bonuses for wearing several pieces of the
// same set, and the attributes from the level of the place where it is worn, such as the helmet.

const FIXED_COLOR = '#fff7e7';
/** Heights in a section: its heading, and the least height of its content. */
const HEADING_HEIGHT = 34;
const LEAST_CONTENT_HEIGHT = 34;

/** Pages of the controller `c_kind`: the sections, from the top. */
export enum Section {
  ATTRIBUTES,
  SET_BONUSES,
  PLACE_LEVEL,
}
/** Pages of the controller `c_state` of a section. */
enum SectionState {
  SHOWN,
  /** A note replaces the content: the level of a place counts only while the piece is worn. */
  NOT_WORN,
}

/** Whether to show the level of the place in which the piece is worn. */
export function showsLevel({ isWear, isShare, intensify = -1 }: ShownPiece): boolean {
  if (Number(isWear) !== 1) return false;
  return isShare ? intensify >= 0 : FunctionManage.inst.IsOpen(FunctionManageIdx.EQUIP_INTENSIFY);
}

/** Draws a section with the piece's own attributes, the bonuses of its set, or those from the level of its place. */
export function drawSection(piece: ShownPiece, kind: Section, section: UiOf<'Common/equip_section'>): void {
  const { bRand: showsHighestValues } = piece;
  const lacksLevel = kind === Section.PLACE_LEVEL && !showsLevel(piece);
  section.setPage('c_kind', kind);
  section.setPage('c_max', !!showsHighestValues);
  section.setPage('c_state', lacksLevel ? SectionState.NOT_WORN : SectionState.SHOWN);
  const list = section.getChild(kind === Section.SET_BONUSES ? 'lst_suitPro' : 'lst_prop');
  if (kind === Section.ATTRIBUTES) drawLines(list, [...fixedLines(piece), ...randomLines(piece)]);
  else if (kind === Section.SET_BONUSES) drawBonuses(piece, list);
  else drawLevel(piece, list);
  list.resizeToFit();
  section.height = HEADING_HEIGHT + Math.max(list.height, LEAST_CONTENT_HEIGHT);
}

// Attributes of the piece

/** An attribute of a piece. */
interface Line {
  name: string;
  value: string;
  color: string;
}

function drawLines(list: UiList, lines: Line[]): void {
  list.itemRenderer = (index: number, line: UiOf<'Common/equip_line'>) => {
    const { name, value, color } = lines[index];
    Object.assign(line.getChild('text_prop'), { text: name, color });
    Object.assign(line.getChild('text_value'), { text: value, color });
    line.getChild('text_valuePercent').text = '';
  };
  list.numItems = lines.length;
}

function fixedLines({ itemID }: ShownPiece): Line[] {
  return EquipData.parseEquipProp(itemRow(itemID)?.data).prop.map((text) => {
    const [name, value] = ComFunConfig.StringToPropStr(text);
    return { name, value, color: FIXED_COLOR };
  });
}

/**
 * The random attributes of an existing piece. For an item that the player may get, says how many it will have, or
 * shows their highest possible values.
 */
function randomLines({ uid, itemID, randProp, bRand: showsHighestValues }: ShownPiece): Line[] {
  const isExistingPiece = !!uid;
  if (isExistingPiece) return linesOf(itemID, randProp ?? []);
  // "fixed attributes;group,…": each random attribute is chosen from a group.
  const groups = splitList((itemRow(itemID)?.data ?? '').split(';')[1]);
  return showsHighestValues ? linesOf(itemID, EquipData.inst.rendMaxProp(groups)) : lineWithNumber(groups.length);
}

/** Lines for random attributes. Those that have their highest value are marked. */
function linesOf(itemID: number, attributes: EquipDetailData['randProp']): Line[] {
  return attributes.map(({ prop, isMax }) => {
    const [name, value] = ComFunConfig.StringToPropStr(prop);
    return {
      name: TemplateReader.getLanguageById(Text.RANDOM) + name,
      value: value + (isMax ? TemplateReader.getLanguageById(Text.HIGHEST_VALUE) : ''),
      color: EquipData.inst.getRandPropColor(itemID, prop),
    };
  });
}

/** The line "2 random attributes", or no line if there are none. */
function lineWithNumber(attributeCount: number): Line[] {
  const name = TemplateReader.getLanguageById(Text.RANDOM_ATTRIBUTES, [attributeCount]);
  return attributeCount ? [{ name, value: '', color: FIXED_COLOR }] : [];
}

// Bonuses of the set

/** Lists the bonuses for wearing 2, 4, 6 or 8 pieces of the same set, and highlights those that the player has. */
function drawBonuses({ itemID, tab, isShare }: ShownPiece, list: UiList): void {
  const set = setOf(itemID);
  const quality = Number(itemRow(itemID)?.quality);
  const suit = Number(tab) || 0;
  // By the number of pieces that a bonus needs.
  const bonuses = Object.entries(EquipData.parseSuitProp(set)[quality] ?? {})
    .map(([pieceCount, texts]) => ({ pieceCount: Number(pieceCount), texts }))
    .filter(({ texts }) => texts.length)
    .sort((a, b) => a.pieceCount - b.pieceCount);
  // For another player's piece, the other worn pieces are unknown: show no bonus as active.
  const activeBonuses = suit && !isShare ? EquipData.inst.getPropforSuit(suit) : [];
  const isActive = (pieceCount: number) =>
    activeBonuses.some((bonus) => bonus.tempSuitId === set && bonus.num === pieceCount && bonus.quality === quality);
  list.itemRenderer = (index: number, line: UiOf<'Common/equip_bonus'>) => {
    const { pieceCount, texts } = bonuses[index];
    // Only the first attribute of a bonus is shown.
    const { name, Per: percentage, base: flatValue } = EquipData.StringToAttributes(texts[0]);
    const neededPiecesText = EquipData.inst.txtSuiNum[pieceCount];
    line.setPage('c_need', !isActive(pieceCount));
    line.getChild('text_sEffect').text = `${name} ${percentage}${flatValue}`;
    line.getChild('text_need').text = TemplateReader.getLanguageById(neededPiecesText);
  };
  list.numItems = bonuses.length;
}

// Level of the place

/** Lists the attributes that the level of the piece's place gives. */
function drawLevel({ itemID, tab, intensify: level = 0 }: ShownPiece, list: UiList): void {
  const levelId = intensifyRowId(Number(tab) || 0, Math.max(level, 0));
  const levelRow = TemplateReader.getTemplateById<string>(TemplateReader.EQUIPPOSITION, levelId);
  const place = Number(itemRow(itemID)?.funid);
  const texts = EquipData.parseProp(String(levelRow?.[`prop${place}`] ?? ''));
  list.itemRenderer = (index: number, line: UiOf<'Common/equip_line'>) => {
    const { name, Per, base } = EquipData.StringToAttributes(texts[index]);
    Object.assign(line.getChild('text_prop'), { text: name, color: FIXED_COLOR });
    line.getChild('text_valuePercent').text = Per;
    Object.assign(line.getChild('text_value'), { text: base || '+0', color: FIXED_COLOR });
  };
  list.numItems = texts.length;
}

import { percent, propName } from '../core/attr';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { report } from '../engine/report';
import type { BagItem } from './BagItem';
import type { SummedAttribute } from './attributeTotals';
import { readSetBonuses } from './setBonuses';

const PER = 10000;
/** Type of the attributes that apply to all units. */
const ALL_UNITS = '0';

/** The parsed form of an attribute text, "key_per10000_flat_type". */
export interface ParsedAttribute {
  prop: string;
  /** Percentage as a fraction: 500 per 10000 is 0.05. */
  Per: number;
  base: number;
  type: string;
}

/** Cache of the bonuses of each set, by quality and number of pieces. */
export const setTexts = new Map<number, Record<number, Record<number, string[]>>>();

export function StringParAttributes(text: string): ParsedAttribute {
  const [prop, per, base, type = ALL_UNITS] = text.split('_');
  return { prop, Per: (Number(per) || 0) / PER, base: Number(base) || 0, type: type === ALL_UNITS ? '' : type };
}

/** The parts of an attribute text as the player sees them: "atk_50_20_0" is "Attack", "+0.5%" and "+20". */
export function StringToAttributes(text: string): { name: string; Per: string; base: string } {
  const { prop, Per, base, type } = StringParAttributes(text);
  const signed = (value: number) => (value > 0 ? `+${value}` : String(value));
  return {
    name: propName(prop, type),
    Per: Per ? `${signed(percent(Per))}%` : '',
    base: base ? signed(base) : '',
  };
}

export function parseProp(text: string): string[] {
  return splitList(text);
}

/** Fixed attributes of a piece of equipment, or of the column `data` of its item. */
export function parseEquipProp(equip: unknown): { prop: string[] } {
  const data = typeof equip === 'object' && equip ? (equip as BagItem).temItem?.data : equip;
  return { prop: parseProp(String(data ?? '').split(';')[0]) };
}

/** The bonuses of a set, by quality and number of worn pieces. */
export function parseSuitProp(set: number): Record<number, Record<number, string[]>> {
  const cached = setTexts.get(set);
  if (cached) return cached;
  const bonuses = readSetBonuses(TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, set)?.prop ?? '');
  setTexts.set(set, bonuses);
  return bonuses;
}

/** Sorts attributes by their id in the attribute table, where they are found by name. Unknown attributes come last. */
export function sortProp(a: Pick<SummedAttribute, 'name' | 'type'>, b: Pick<SummedAttribute, 'name' | 'type'>): number {
  const idOf = ({ type, name }: Pick<SummedAttribute, 'name' | 'type'>) => {
    const shownName = propName(name, type);
    const [row] = TemplateReader.getTemplateByTextField(TemplateReader.PROPERTY, 'name', shownName);
    if (!row) report(`no attribute is called "${shownName}"`);
    return row ? row.id : Number.MAX_SAFE_INTEGER;
  };
  return idOf(a) - idOf(b);
}

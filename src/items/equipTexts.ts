import { percent, propName } from '../core/attr';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { report } from '../engine/report';
import type { BagItem } from './BagItem';
import { readSetBonuses } from './equipRules';
import type { SummedAttribute } from './suitSums';

const PER = 10000;
/** The kind of an attribute that helps everybody. */
const EVERYBODY = '0';

/** One attribute text, "key_per10000_flat_kind", read. */
export interface ParsedAttribute {
  prop: string;
  /** A share: 500 per 10000 is 0.05. */
  Per: number;
  base: number;
  type: string;
}

/** The bonuses of each set as its row tells them, by quality and number of pieces. */
export const setTexts = new Map<number, Record<number, Record<number, string[]>>>();

export function StringParAttributes(text: string): ParsedAttribute {
  const [prop, per, base, type = EVERYBODY] = text.split('_');
  return { prop, Per: (Number(per) || 0) / PER, base: Number(base) || 0, type: type === EVERYBODY ? '' : type };
}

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

/** The fixed attributes of a piece, or of its row's data. */
export function parseEquipProp(equip: unknown): { prop: string[] } {
  const data = typeof equip === 'object' && equip ? (equip as BagItem).temItem?.data : equip;
  return { prop: parseProp(String(data ?? '').split(';')[0]) };
}

export function parseSuitProp(set: number): Record<number, Record<number, string[]>> {
  const known = setTexts.get(set);
  if (known) return known;
  const bonuses = readSetBonuses(TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, set)?.prop ?? '');
  setTexts.set(set, bonuses);
  return bonuses;
}

/** In the order of the attributes' table, where they stand by their names; unknown ones last. */
export function sortProp(a: Pick<SummedAttribute, 'name' | 'type'>, b: Pick<SummedAttribute, 'name' | 'type'>): number {
  const place = ({ type, name }: Pick<SummedAttribute, 'name' | 'type'>) => {
    const shown = propName(name, type);
    const [row] = TemplateReader.getTemplateByTextField(TemplateReader.PROPERTY, 'name', shown);
    if (!row) report(`no attribute is called "${shown}"`);
    return row ? row.id : Number.MAX_SAFE_INTEGER;
  };
  return place(a) - place(b);
}

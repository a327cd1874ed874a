import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig as Data } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';

type ItemRow = RowOf<typeof TemplateReader.ITEM>;

export interface BoxContents {
  title: string;
  /** Page of the controller "c_funid" in `BoxViewInfoPopup`, by name or number: the layout for this kind of box. */
  page: string | number;
  /** Reward entries: kind, id and count joined by ":". */
  entries: string[];
  /** Ids of choice boxes, from each of which the player chooses one reward. */
  choices: string[];
  counts: boolean;
}

const FUNID_4 = 4;
const EMPTY_PAGE = 8;

/** Content of a box item. The format of its data depends on `funid`. */
export function boxContents(row: ItemRow): BoxContents {
  const data = row.data ?? '';
  const [first, second = ''] = data.split('|');
  const contents = (title: TextId, page: string | number, entries: string[]): BoxContents => ({
    title: TemplateReader.getLanguageById(title),
    page,
    entries,
    choices: [],
    counts: true,
  });
  switch (row.funid) {
    case Data.ITEM_USE_FUNID_1:
      return contents(105540, '1', fromRateBoxes(data));
    case Data.ITEM_USE_FUNID_2:
      return { ...contents(105541, '2', fromRateBoxes(data)), counts: false };
    case Data.ITEM_USE_FUNID_3:
      return contents(110182, '3', choicesOf(data));
    case FUNID_4:
      return contents(601827, '4', splitList(first));
    case Data.ITEM_USE_FUNID_5:
      return { ...contents(Text.CHOICE_BOX, '5', splitList(first)), choices: splitList(second) };
    case Data.ITEM_USE_FUNID_11:
      return contents(
        105540,
        '1',
        fromRateBoxes(data).filter((entry) => showsHero(entry)),
      );
    case Data.ITEM_USE_FUNID_13: {
      const entries = choicesOf(data).filter((entry) => showsHero(entry, false));
      return contents(110182, entries.length ? '3' : EMPTY_PAGE, entries);
    }
    case Data.ITEM_USE_FUNID_101:
      return contents(105539, '101', splitList(data));
    case Data.ITEM_USE_FUNID_108: {
      const [count, entry] = data.split(',');
      return {
        ...contents(0, '108', entry ? [entry] : []),
        title: ComFunConfig.formate(TemplateReader.getLanguageById(105542), count),
      };
    }
    default:
      return contents(Text.REWARDS, 0, splitList(data));
  }
}

export function choicesOf(boxId: string | number): string[] {
  return splitList(TemplateReader.getTemplateById(TemplateReader.CHOOSE_BOX, boxId)?.item);
}

function fromRateBoxes(data: string): string[] {
  return splitList(data).flatMap((box) => TemplateReader.getRateBoxItemArray(box) ?? []);
}

/** Whether the hero to whom the item belongs may be shown to this player. */
function showsHero(entry: string, countSouls = true): boolean {
  const row = TemplateReader.getTemplateById(TemplateReader.ITEM, entry.split(':')[1]);
  return !!row && ManageBasis.classes.HeroLogic.getIsShowHero(Number(row.data.split(':')[0]), countSouls);
}

interface Graded {
  grade: number;
  name: string;
}

/**
 * Quality and name of an item, hero or troop type. The quality is that of slot frames: 1 higher than in the tables of
 * heroes and troops.
 */
export function gradeOf(entry: string): Graded | null {
  const [kind, id] = entry.split(':').map(Number);
  if (kind === Data.COST_TYPE_ITEM) {
    const row = TemplateReader.getTemplateById(TemplateReader.ITEM, id);
    return row ? { grade: row.quality, name: row.name } : null;
  }
  if (kind === Data.COST_TYPE_HERO) {
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    return row ? { grade: row.potential + 1, name: row.name } : null;
  }
  if (kind === Data.COST_TYPE_ARMY) {
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, id);
    return row ? { grade: row.quality + 1, name: row.name } : null;
  }
  return null;
}

const KIND_ORDER = [Data.COST_TYPE_ITEM, Data.COST_TYPE_HERO, Data.COST_TYPE_ARMY];

/** Sorts reward entries by kind, then by quality (the best first), then by id. */
export function sortEntries(entries: readonly string[]): string[] {
  const keyed = entries.map((entry) => {
    const [kind, id] = entry.split(':').map(Number);
    const order = KIND_ORDER.indexOf(kind);
    return { entry, id, order: order < 0 ? KIND_ORDER.length : order, grade: gradeOf(entry)?.grade ?? 0 };
  });
  return keyed
    .sort((a, b) => a.order - b.order || b.grade - a.grade || (a.order < KIND_ORDER.length ? a.id - b.id : 0))
    .map(({ entry }) => entry);
}

/** The highest quality among the choices of a choice box, and their coloured names. */
export function choiceSummary(boxId: string | number): { grade: number; names: string } {
  const graded = choicesOf(boxId).map(gradeOf);
  return {
    grade: Math.max(1, ...graded.map((one) => one?.grade ?? 0)),
    names: graded
      .map((one) => `[color=${one ? ResConfig.getTxtQulityColor(one.grade) : ''}]${one?.name ?? ''}[/color]`)
      .join(','),
  };
}

/**
 * Whether the player owns the item, hero or troop type of an entry. `state`: 0 no mark, 1 not owned, 2 owned. `stone`:
 * a talent stone for a hero whom the player owns.
 */
export function ownership(entry: string): { state: 0 | 1 | 2; stone: boolean } {
  const [kind, id] = entry.split(':').map(Number);
  const { BagData, CampData, HeroData } = ManageBasis.classes;
  const mark = (owned: boolean) => ({ state: owned ? 2 : 1, stone: false }) as const;
  const hasHero = (hero: string | number) => !!HeroData.inst.getHeroById(Number(hero));
  const hasTroop = (troop: string | number) => (CampData.inst.getCamp(Number(troop))?.uid ?? 0) >= 1;
  if (kind === Data.COST_TYPE_HERO) return mark(hasHero(id));
  if (kind === Data.COST_TYPE_ARMY) return mark(hasTroop(id));
  const row = kind === Data.COST_TYPE_ITEM ? TemplateReader.getTemplateById(TemplateReader.ITEM, id) : undefined;
  if (!row) return { state: 0, stone: false };
  const [subject] = (row.data ?? '').split(':');
  const inBag = BagData.inst.getItemNum(id) > 0;
  switch (row.type) {
    case Data.ITEM_TYPE_EQUIP:
      return mark(inBag);
    case Data.ITEM_TYPE_HERO_FRAGMENT:
      return mark(hasHero(subject));
    case Data.ITEM_TYPE_ARMY_FRAGMENT:
      return mark(hasTroop(subject) || (row.funid === 2 && inBag));
    case Data.HERO_TALENT_STO:
      return { state: 0, stone: hasHero(subject) };
    default:
      return { state: 0, stone: false };
  }
}

import { parseAttributes } from '../../core/attr';
import { num } from '../../core/num';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { getHeroById } from './ownHeroes';
import { fieldValues, INBORN, stationedBonus, TRAINING_SLOTS, SkillList } from './rules';
import { skillLists } from './skillSets';
import { getMaxRank } from '../troops/trainingRanks';
import { columnText } from '../../core/columnText';

// Sums of the flat values of hero attributes. `getTempleData` and `getHeroMaxProp` work out what a hero would have at a
// level or with all upgrades. `upgradeSums` sums up what a hero of the player has really gained.

type Values = Record<string, number>;
type Id = number | string;

/** Attributes of a hero at a level, without stars, training and other upgrades. */
export function getTempleData(template: RowOf<typeof TemplateReader.HERO>, level = 1): Values {
  return sum([INBORN, fieldValues(template, level), getItProp(template), levelValues(level)]);
}

/** Attributes of a hero with the highest level and star, all talents, all training and all stationed skills. */
export function getHeroMaxProp(heroId: Id): Values {
  const template = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
  if (!template) return {};
  const highestStar = TemplateReader.getTemplateById(TemplateReader.HEROSTAR, SysGameConfig.HERO_MAX_STAR);
  const stationedSkills = skillLists(template)[SkillList.STATIONED];
  return sum([
    getTempleData(template, SysGameConfig.HERO_LV_MAX),
    starSpecialP(highestStar ?? {}),
    talentSpeciaP(),
    trianProp(template.job),
    ...stationedSkills.map((id) => stationedBonus(TemplateReader.getTemplateById(TemplateReader.SKILLS, id)?.prop)),
  ]);
}

/** Attributes that a hero of this job has gained when he reaches the highest training rank. */
export function trianProp(job: Id): Values {
  const totals: Values = {};
  const highestRank = getMaxRank();
  // A hero reaches the highest rank by completing all ranks before it.
  for (let completedRank = 1; completedRank < highestRank; completedRank++) {
    const slots = slotsRow(job, completedRank) ?? {};
    const rankBonus = getItProp(TemplateReader.getTemplateById(TemplateReader.HEROUPGRADE, completedRank) ?? {});
    // Adds the attributes of the slots to `totals`.
    getSeverProps(slots, TRAINING_SLOTS.length, totals);
    addValues(totals, rankBonus);
  }
  return totals;
}

/** Table row of the training slots that heroes of a job fill at a rank. */
export const slotsRow = (job: Id, rank: number) =>
  TemplateReader.getTemplateById(TemplateReader.HEROTRAIN, 1000 * Number(job) + rank);

/**
 * Flat attributes of `source`: a hero, or a table row with all attributes in the column `prop` or with one column for
 * each.
 */
export function getItProp(source: object): Values {
  const { attributes, prop } = source as { attributes?: Values; prop?: string };
  if (attributes) return { ...attributes };
  if (prop !== undefined) return flat(prop);
  const values = ['atk', 'def', 'maxhp'].map((key) => [key, Number(columnText(source, key))] as const);
  return Object.fromEntries(values.filter(([, value]) => value));
}

/** Adds the flat attributes of a row's first columns `prop1`, `prop2` and so on to `totals`. */
export function getSeverProps(row: object, slots: number, totals: Values): Values {
  for (let slot = 1; slot <= slots; slot++) addValues(totals, flat(columnText(row, `prop${slot}`)));
  return totals;
}

export function starSpecialP(row: object): Values {
  return flat((row as { prop?: string }).prop);
}

export function talentSpeciaP(): Values {
  return sum(TemplateReader.getTemplateArray(TemplateReader.HEROTALENTLV).map((row) => flat(row.prop)));
}

export function getPropObj(texts: readonly string[], totals: Values = {}): Values {
  for (const text of texts) addValues(totals, flat(text));
  return totals;
}

export function getTeamAttr(kind: string, heroIds: readonly number[]): number {
  return heroIds.reduce((sum, id) => sum + (getHeroById(id)?.attributes[kind] ?? 0), 0);
}

/** Attack, defence and health that every hero has at a level. */
export function levelValues(level: number): Values {
  const { atk, def, maxhp } = TemplateReader.getTemplateById(TemplateReader.HEROLV, level) ?? {
    atk: 0,
    def: 0,
    maxhp: 0,
  };
  return { atk, def, maxhp };
}

/** Sets each attribute `keys[i]` of the hero to `values[i]`. */
export function refreshProps(
  keys: readonly string[],
  values: readonly (bigint | number)[],
  hero: { attributes: Values },
): void {
  values.forEach((value, i) => {
    if (keys[i]) hero.attributes[keys[i]] = num(value);
  });
}

/** Reads the flat values of a table text "key_share_value,…". */
function flat(text: unknown): Values {
  return Object.fromEntries(Object.entries(parseAttributes(String(text ?? ''))).map(([key, { base }]) => [key, base]));
}

export function addValues(totals: Values, more: Values): void {
  for (const [key, value] of Object.entries(more)) totals[key] = (totals[key] ?? 0) + value;
}

function sum(lists: readonly Values[]): Values {
  const totals: Values = {};
  for (const list of lists) addValues(totals, list);
  return totals;
}

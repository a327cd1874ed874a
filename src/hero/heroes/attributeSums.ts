import { type Attributes, parseAttributes } from '../../core/attr';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { num } from '../../core/num';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { HeroDataClass } from './HeroDataClass';
import { getHeroFateLv } from './heroFates';
import { getHeroById } from './ownHeroes';
import { fieldValues, growthOf, INBORN, stationedBonus, TRAINING_SLOTS } from './rules';
import { skillLists, SkillList } from './skillSets';
import { getSkillAttributes } from './skillTexts';
import { getMaxRank } from '../troops/trainingRanks';

// Sums of hero attributes. The tables name an attribute as "key_share_value". `getHeroFightingDetaAttr` sums up shares
// and values; all other functions only the values.

type Values = Record<string, number>;
type Id = number | string;

const FATES = 3;
/** `type` of a passive skill. */
const PASSIVE_SKILL = 3;
const PER = GameDataConfig.PROPERTY_VALUE_TYPE_PERCENTAGE;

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

/** `mode` of `getHeroFightingDetaAttr`. Other values count training only. */
const ALL_UPGRADES = 0;

/**
 * Sums up what a hero's own upgrades give him, or only his training (`mode`). Each attribute has a flat value under its
 * key, such as `atk`, and a factor under the key with "Per".
 */
export function getHeroFightingDetaAttr(heroId: Id, mode = ALL_UPGRADES): Values {
  const totals = totalsWithoutUpgrades();
  const hero = getHeroById(heroId);
  if (!hero) return totals;
  const countsOnlyTraining = mode !== ALL_UPGRADES;
  if (countsOnlyTraining) {
    addTraining(totals, hero);
    return totals;
  }
  addValues(totals, levelValues(hero.lv));
  addTraining(totals, hero);
  const template = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
  addFates(totals, splitList(template?.heroYuan).slice(0, FATES));
  addText(totals, TemplateReader.getTemplateById(TemplateReader.HEROSTAR, hero.star)?.prop);
  addTalents(totals, hero.talentSite, template?.talentSkill ?? '');
  addPassiveSkills(totals, hero);
  return totals;
}

/** Returns the flat value 0 and the factor 1 for each attribute. */
function totalsWithoutUpgrades(): Values {
  const totals: Values = {};
  for (const key of SysGameConfig.GAMWE_ATTRIBUTES_TOTAL) {
    totals[key] = 0;
    totals[key + PER] = 1;
  }
  return totals;
}

/**
 * Adds the attributes of the completed training ranks with all their slots, and of the filled slots of the current
 * rank.
 */
function addTraining(totals: Values, hero: HeroDataClass): void {
  for (let rank = 1; rank < hero.rank; rank++) {
    addText(totals, TemplateReader.getTemplateById(TemplateReader.HEROUPGRADE, rank)?.prop);
    for (const slot of TRAINING_SLOTS) addText(totals, trainingSlots(hero.job, rank)?.[`prop${slot}`]);
  }
  const current = trainingSlots(hero.job, Math.min(hero.rank, getMaxRank() - 1));
  for (const slot of TRAINING_SLOTS) if (hero[`equ${slot}Valid`] === 1) addText(totals, current?.[`prop${slot}`]);
}

/** Table row of the training slots that heroes of a job fill at a rank. */
const trainingSlots = (job: Id, rank: number) =>
  TemplateReader.getTemplateById(TemplateReader.HEROTRAIN, 1000 * Number(job) + rank);

function addFates(totals: Values, fates: readonly string[]): void {
  for (const fate of fates) {
    const level = getHeroFateLv(fate);
    if (level < 1 || level > GameDataConfig.HERO_MAX_FATE_LENGTH) continue;
    const levels = (TemplateReader.getTemplateById(TemplateReader.HEROYUAN, fate)?.prop ?? '').split('|');
    for (const entry of splitList(levels[level - 1] ?? '')) addEntry(totals, entry.split('_'));
  }
}

/** Adds the attributes of the talents up to position `reached`. Talents that give a skill have no attributes. */
function addTalents(totals: Values, reached: number, talentSkill: string): void {
  const withSkill = ComFunConfig.strTalentToObject(talentSkill);
  for (let site = 1; site <= reached; site++) {
    if (!(site in withSkill)) addText(totals, TemplateReader.getTemplateById(TemplateReader.HEROTALENTLV, site)?.prop);
  }
}

/** Adds the attributes of the learned passive skills that have no condition. */
function addPassiveSkills(totals: Values, hero: HeroDataClass): void {
  hero.FSkId.forEach((skill, i) => {
    const row = hero.FSkLv[i] > 0 ? TemplateReader.getTemplateById(TemplateReader.SKILL, skill) : undefined;
    if (Number(row?.type) !== PASSIVE_SKILL || row?.judge !== 'none' || row.action !== 'changeprop') return;
    addEntry(totals, getSkillAttributes(skill, hero.FSkLv[i]));
  });
}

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
    const slots = trainingSlots(job, completedRank) ?? {};
    const rankBonus = getItProp(TemplateReader.getTemplateById(TemplateReader.HEROUPGRADE, completedRank) ?? {});
    // Adds the attributes of the slots to `totals`.
    getSeverProps(slots, TRAINING_SLOTS.length, totals);
    addValues(totals, rankBonus);
  }
  return totals;
}

/**
 * Flat attributes of `source`: a hero, or a table row with all attributes in the column `prop` or with one column for
 * each.
 */
export function getItProp(source: object): Values {
  const { attributes, prop } = source as { attributes?: Values; prop?: string };
  if (attributes) return { ...attributes };
  if (prop !== undefined) return flat(prop);
  const columns = source as Record<string, unknown>;
  return Object.fromEntries(
    ['atk', 'def', 'maxhp'].filter((key) => Number(columns[key])).map((key) => [key, Number(columns[key])]),
  );
}

/** Adds the flat attributes of a row's first columns `prop1`, `prop2` and so on to `totals`. */
export function getSeverProps(row: object, slots: number, totals: Values): Values {
  for (let slot = 1; slot <= slots; slot++) addValues(totals, flat((row as Record<string, unknown>)[`prop${slot}`]));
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

/**
 * Factor by which other sources than the hero's own upgrades raise an attribute. `getHeroFightingDetaAttr` sums up the
 * upgrades.
 */
export function getDifAddAtrbutte(key: string, hero: Pick<HeroDataClass, 'attributes'>): number {
  return 1 + (hero.attributes[growthOf(key)] ?? 0) / 10000;
}

export function getTeamAttr(kind: string, heroIds: readonly number[]): number {
  return heroIds.reduce((sum, id) => sum + (getHeroById(id)?.attributes[kind] ?? 0), 0);
}

function levelValues(level: number): Values {
  const { atk, def, maxhp } = TemplateReader.getTemplateById(TemplateReader.HEROLV, level) ?? {
    atk: 0,
    def: 0,
    maxhp: 0,
  };
  return { atk, def, maxhp };
}

function flat(text: unknown): Values {
  return Object.fromEntries(Object.entries(parseAttributes(String(text ?? ''))).map(([key, { base }]) => [key, base]));
}

function addValues(totals: Values, more: Values): void {
  for (const [key, value] of Object.entries(more)) totals[key] = (totals[key] ?? 0) + value;
}

function sum(lists: readonly Values[]): Values {
  const totals: Values = {};
  for (const list of lists) addValues(totals, list);
  return totals;
}

/** Adds the attributes of a table text "key_share_value,…". Shares are in ten-thousandths. */
function addText(totals: Values, text: unknown): void {
  addTo(totals, parseAttributes(String(text ?? '')));
}

/** Adds one attribute; `share` is in ten-thousandths. */
function addEntry(totals: Values, [key, share, value]: readonly Id[]): void {
  addTo(totals, { [key]: { Per: (Number(share) || 0) / 10000, base: Number(value) || 0 } });
}

function addTo(totals: Values, attributes: Attributes): void {
  for (const [key, { Per, base }] of Object.entries(attributes)) {
    totals[key] = (totals[key] ?? 0) + base;
    totals[key + PER] = (totals[key + PER] ?? 1) + Per;
  }
}

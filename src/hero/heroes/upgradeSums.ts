import { type Attributes, parseAttributes } from '../../core/attr';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { addValues, levelValues, slotsRow } from './attributeSums';
import type { HeroDataClass } from './HeroDataClass';
import { getHeroFateLv } from './heroFates';
import { getHeroById } from './ownHeroes';
import { growthOf, TRAINING_SLOTS } from './rules';
import { getSkillAttributes } from './skillTexts';
import { getMaxRank } from '../troops/trainingRanks';

// What a hero's own upgrades add to his attributes: level, training, bonds with other heroes (fates), star, talents and
// skills. The tables name an attribute as "key_share_value": each one has a flat value, which is kept under its key, such
// as `atk`, and a share, which raises the factor under the key with "Per", such as `atkPer`.

type Values = Record<string, number>;
type Id = number | string;

/** Number of a hero's fates that count. */
const FATES = 3;
/** `type` of a passive skill. */
const PASSIVE_SKILL = 3;
const PER = GameDataConfig.PROPERTY_VALUE_TYPE_PERCENTAGE;

/** `mode` of `getHeroFightingDetaAttr`. Other values count training only. */
const ALL_UPGRADES = 0;

/**
 * Sums up what a hero's own upgrades give him: his level, training, bonds with other heroes, star, talents and skills.
 * With another `mode`, only his training.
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
    for (const slot of TRAINING_SLOTS) addText(totals, slotsRow(hero.job, rank)?.[`prop${slot}`]);
  }
  const current = slotsRow(hero.job, Math.min(hero.rank, getMaxRank() - 1));
  for (const slot of TRAINING_SLOTS) if (hero[`equ${slot}Valid`] === 1) addText(totals, current?.[`prop${slot}`]);
}

/** Adds the attributes of the hero's bonds with other heroes. Each level of a bond has its own attributes. */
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

/**
 * Factor by which other sources than the hero's own upgrades raise an attribute. `getHeroFightingDetaAttr` sums up the
 * upgrades.
 */
export function getDifAddAtrbutte(key: string, hero: Pick<HeroDataClass, 'attributes'>): number {
  return 1 + (hero.attributes[growthOf(key)] ?? 0) / 10000;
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

import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { report } from '../../engine/report';
import type { Messages } from '../../generated/proto/messages';
import { refreshProps } from './attributeSums';
import { HeroDataClass } from './HeroDataClass';
import { formatHeroStatus, storeStatus } from './heroStatus';
import { troopPower } from '../troops/heroTroops';
import { getHeroById, heroesById } from './ownHeroes';
import { shownSkillLevel } from './skillLevels';
import { raiseUnion, refreshUnionMark } from './heroUnions';
import { getHeroAllSkill } from './skillSets';
import { wornCards } from '../wornCards';

// Stores what the game server sends about the player's heroes. `setHeroProp` stores a whole record; other functions
// store single changes. Name, job and similar values are not in the records but in the hero table.

type HeroInfo = Messages['ProtoHero.HeroInfo'];
type Id = number | string;

/** Power of a hero or troop type for which the server sends none. */
export const NO_POWER = 2333;
/** Entry of `resonanceSks` for a skill that was never exchanged. */
const NO_EXCHANGE = '0:0';
/**
 * Keys of the attributes, in the order of the value lists in the server's messages. `inner` has the attributes that
 * count while the hero is stationed, `own` all others.
 */
export const attributeKeys: { own: readonly string[]; inner: readonly string[] } = { own: [], inner: [] };

/**
 * Stores the server's whole record of a hero. `withSkills` is false while some records are still missing: a hero can
 * use the skills of others, so the caller finds them at the end. `rebirth`: the player has reset the hero to level 1.
 */
export function setHeroProp(info: HeroInfo, withSkills = true, rebirth = false): void {
  const template = TemplateReader.getTemplateById(TemplateReader.HERO, info.defId);
  if (!template) {
    report(`the server names an unknown hero ${info.defId}`);
    return;
  }
  const hero = getHeroById(info.defId) ?? new HeroDataClass();
  storeRecord(hero, info);
  heroesById[info.defId] = hero;
  // Name, job and similar values are only in the table, which also has the initial quality.
  Object.assign(hero, fieldsOf(template));
  const { quality: raisedQuality } = info;
  if (raisedQuality > 0) hero.potential = raisedQuality;
  refreshUnionMark(hero.uid);
  if (withSkills) setSkills(hero);
  if (rebirth) sendStatistics(hero, '重生');
}

/** Stores what the server's record says about a hero. */
function storeRecord(hero: HeroDataClass, info: HeroInfo): void {
  hero.uid = num(info.heroUid);
  hero.id = info.defId;

  // What the player has improved.
  hero.lv = info.lv;
  hero.exp = info.exp;
  hero.costFood = foodOfLevel(info.lv);
  hero.star = info.star;
  hero.rank = info.rank;
  // Training slots: 1 if filled.
  hero.equ1Valid = info.equ1Valid;
  hero.equ2Valid = info.equ2Valid;
  hero.equ3Valid = info.equ3Valid;
  hero.equ4Valid = info.equ4Valid;
  hero.talentSite = info.talentSite;
  hero.wakeSite = info.wakenId;
  [hero.secondJob, hero.jobSite] = jobOf(info.jobStr);
  hero.phantomInfo = info.phantomBodyInfo ? info.phantomBodyInfo.split(';') : [];
  hero.aryPhantomCards = wornCards(hero.phantomInfo);

  // Levels of the battle skills. The server counts more levels than players see.
  hero.OldFSkLv = [info.sk1Lv, info.sk2Lv, info.sk3Lv, info.sk4Lv];
  hero.FSkLv = hero.OldFSkLv.map(shownSkillLevel);
  // Levels of the skills that work while the hero is stationed.
  hero.ASkLv = [info.inSk1Lv, info.inSk2Lv, info.inSk3Lv, info.inSk4Lv];
  // The exchange of each battle skill with another hero.
  hero.resonanceSks = info.resonanceSks
    ? info.resonanceSks.split(',')
    : [NO_EXCHANGE, NO_EXCHANGE, NO_EXCHANGE, NO_EXCHANGE];

  // The record has only the values of attributes. `attributeKeys` has their names.
  hero.attributes = {};
  refreshProps(attributeKeys.own, info.propvalue, hero);
  refreshProps(attributeKeys.inner, info.propsvalue, hero);
  hero.power = num(info.power) || NO_POWER;
  hero.itArmy = info.armyDefId;
  hero.strength = num(info.power) + troopPower(info.armyDefId);

  // The union lines (upgrades) of the hero.
  for (const { type, lv: level, num: step } of info.heroAttack) raiseUnion(hero, type, level, step);
  storeStatus(hero, formatHeroStatus(info.heroStatus, info.defId));
}

/**
 * Creates the record of a hero whose attributes have arrived before his other data. Without a uid, he does not count as
 * owned yet.
 */
export function createIncompleteHero(id: number): HeroDataClass {
  const hero = new HeroDataClass();
  Object.assign(hero, { id }, fieldsOf(TemplateReader.getTemplateById(TemplateReader.HERO, id)));
  return (heroesById[id] = hero);
}

/** Stores the order in which this server sends attribute values. Server versions can differ. */
export function storeAttributeKeys(propkey: readonly string[], propskey: readonly string[] = []): void {
  if (propkey.length) attributeKeys.own = propkey;
  if (propskey.length) attributeKeys.inner = propskey;
}

/**
 * Finds a hero's skills anew. After an exchange of skills, first stores it: `resonance` is "other hero:end of the waiting
 * time", `skillIndex` the place of the skill from 1.
 */
export function setHeroSk(heroId: Id, skillIndex = 0, resonance = ''): void {
  const hero = getHeroById(heroId);
  if (!hero) return;
  if (skillIndex && resonance) hero.resonanceSks[skillIndex - 1] = resonance;
  setSkills(hero);
}

/** Finds which skills a hero has now: his quality, his star and exchanges change them. */
export function setSkills(hero: HeroDataClass): void {
  const [attack, fighting, stationed] = getHeroAllSkill(hero.id, hero.potential);
  hero.attackId = attack[0] ?? 0;
  hero.FSkId = fighting;
  hero.ASkId = stationed;
}

export function foodOfLevel(level: number): number {
  return TemplateReader.getTemplateById(TemplateReader.HEROLV, level)?.needFood ?? 0;
}

export function sendStatistics(hero: HeroDataClass, reason: string): void {
  ManageBasis.DataStatistics?.HeroUpload({ ...hero, skillLv: hero.FSkLv }, reason);
}

/** The columns of a hero's table row that `HeroDataClass` has as fields. */
export function fieldsOf(
  row: object | undefined,
): Pick<HeroDataClass, 'name' | 'potential' | 'job' | 'country' | 'needSoul' | 'heroYuan' | 'talentSkill'> {
  const columns = (row ?? {}) as Record<string, unknown>;
  return Object.fromEntries(SysGameConfig.HERO_TEMPLATE_KEY.map((key) => [key, columns[key]])) as ReturnType<
    typeof fieldsOf
  >;
}

/** Reads the second job of a hero from the text "job:step". */
export function jobOf(text: string): [job: number, step: number] {
  const [job = 0, step = 0] = text ? text.split(':').map(Number) : [];
  return [job, step];
}

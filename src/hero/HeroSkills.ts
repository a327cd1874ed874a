/*
 * Works out a hero's skills from his template, star and resonance, and answers when skills open,
 * what they do and what levels cost. Skill ids start in the template's text, are shifted to their
 * awakened form by star, and may then be replaced by a partner's skill. Opening stars, talents and
 * costs are likewise parsed from delimited text on each call, so nothing is cached here. The
 * records come from the map inherited from HeroRecords.
 */
import { chain } from '../core/chain';
import { ComFunConfig } from '../core/ComFunConfig';
import { canPay } from '../core/costs';
import { GameDataConfig } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { report } from '../engine/report';
import { CharData } from '../player/CharData';
import type { HeroDataClass } from './HeroDataClass';
import { HeroRecords } from './HeroRecords';
import { countedSkillLevel, SKILL_GRADE, SKILL_TOP, shownSkillLevel, skillPrice, TALENT_STAR } from './rules';
import { readValue, skillValues, type SkillValue } from './skillValues';

type Id = number | string;
type HeroRow = NonNullable<ReturnType<typeof TemplateReader.getHeroTemplateById>>;

const NORMAL = 0;
const TALENT = 2;
/** The first digit of the skills of heroes. */
const HERO_SKILL = 1;
const STAR = 212039;
const TRAINING_RANK = 212040;
const OPENS_AT_STAR = 212062;
const OPENS_BY_TRAINING = 211065;

/** Skills of heroes: which they have, when those open, what they do and what their levels cost. */
export class HeroSkills extends HeroRecords {
  static readonly SkillGrade: number = SKILL_GRADE;
  static readonly HeroSkillLv: number = SKILL_TOP;
  /** The star from which the talents open. */
  static readonly TFStar: number = TALENT_STAR;

  // Which skills a hero has

  /** Per kind: the plain attack, the fighting skills, those of a stationed hero. */
  static getHeroAllSkill(heroId: Id, quality: Id = 0, resonance = true): number[][] {
    const template = TemplateReader.getHeroTemplateById(heroId, quality);
    const lists = skillLists(template);
    const hero = HeroRecords.getHeroById(heroId);
    if (!hero) return lists;
    // Awakening comes before resonance: a borrowed skill gets its form from the partner's star in
    // getSkillID, and awakening afterwards would shift it a second time.
    awaken(lists[1], hero.star);
    if (resonance) {
      hero.resonanceSks.forEach((entry, i) => {
        const partner = Number(entry.split(':')[0]);
        // A partner of 0, as in "0:0", leaves the hero's own skill in place, and the length check
        // keeps resonance from adding skills beyond those of the template.
        if (partner > 0 && i < lists[1].length) lists[1][i] = HeroSkills.getSkillID(partner, i);
      });
    }
    return lists;
  }

  /** The same of any hero, the player's own or not, with replacements by the index of the skill. */
  getHeroAllSkill(
    hero: { id: Id; star: number },
    quality: Id = 0,
    replacements: Record<number, Id> | readonly Id[] = {},
  ): number[][] | undefined {
    const template = TemplateReader.getHeroTemplateById(hero.id, quality);
    if (!template) {
      report('HeroData getheroAllSkill 输入英雄ID错误');
      return undefined;
    }
    const lists = skillLists(template);
    awaken(lists[1], hero.star);
    // Replacements go in after awakening and are taken as they are, so a caller must pass the
    // final skill id. Object.entries lets an array and a record serve alike; entries of 0 are
    // skipped.
    for (const [index, skill] of Object.entries(replacements))
      if (Number(skill) > 0) lists[1][Number(index)] = Number(skill);
    return lists;
  }

  /** The skill that a hero lends to others. */
  static getSkillID(heroId: Id, index: number): number {
    const hero = HeroRecords.getHeroById(heroId);
    const template = TemplateReader.getHeroTemplateById(heroId, hero?.potential ?? 0);
    const skill = skillLists(template)[1][index] ?? 0;
    // A hero without a record is judged by the star in his template.
    const star = hero?.star ?? Number(template?.star ?? 0);
    const awakened = skill + GameDataConfig.HERO_UP_SKILL;
    // The setting lists one needed star per skill position. A position beyond the list gives NaN,
    // the comparison fails and the plain skill is returned. The awakened id must also exist as a
    // row, or the plain one stands.
    return star >= Number(TemplateReader.getGameConfig(100154).split(',')[index]) &&
      TemplateReader.getTemplateById(TemplateReader.SKILL, awakened)
      ? awakened
      : skill;
  }

  /** Skills of beasts, unions and others may lie as far apart as a hero's skill and its awakened form. */
  static isJXSkill(skillId: Id): boolean {
    // Takes the shift off and tests what remains: 1,203,004 divided by a million and rounded down
    // is 1, a hero skill, while 2,100,000 gives 2 and is refused. The digit alone is not enough;
    // the base skill must have a row too.
    const base = Number(skillId) - GameDataConfig.HERO_UP_SKILL;
    return Math.floor(base / 1_000_000) === HERO_SKILL && !!TemplateReader.getTemplateById(TemplateReader.SKILL, base);
  }

  static changeSkillID(skillId: Id): number {
    // Switches between the two forms, down from an awakened id and up from any other. It does not
    // check that the result exists; isHaveJXSkill does that.
    return Number(skillId) + (HeroSkills.isJXSkill(skillId) ? -1 : 1) * GameDataConfig.HERO_UP_SKILL;
  }

  static isHaveJXSkill(skillId: Id): boolean {
    const other = HeroSkills.changeSkillID(skillId);
    const both = [skillId, other].every((id) => !!TemplateReader.getTemplateById(TemplateReader.SKILL, id));
    // Two existing rows may lie this far apart by chance, so one of them must also pass as the
    // awakened form of the other.
    return both && (HeroSkills.isJXSkill(skillId) || HeroSkills.isJXSkill(other));
  }

  static getSkillNumByStar(star: number): number {
    // Counts the thresholds reached, which is also how many skills awaken from the first on. If
    // the list were 6, 8, 10, star 8 would give 2.
    return GameDataConfig.HERO_UPSKILL_STAR.filter((needed) => star >= needed).length;
  }

  static getHeroFightingSkill(heroId: Id): number[] {
    return HeroSkills.getHeroAllSkill(heroId, HeroRecords.getHeroById(heroId)?.potential ?? 0)[1];
  }

  static getHeroAffairsSkill(heroId: Id): { skillID: number; skillLevel: number }[] {
    const hero = HeroRecords.getHeroById(heroId);
    return HeroSkills.getHeroAllSkill(heroId, hero?.potential ?? 0)[2].map((skillID, i) => ({
      skillID,
      skillLevel: hero?.ASkLv[i] ?? 0,
    }));
  }

  // When they open

  /** The star (in some editions the training rank) at which each skill of a kind opens. */
  private static openings(heroId: Id, kind: number): number[] {
    // Kinds are numbered differently here than in the skill lists: group 0 belongs to the fighting
    // skills and group 1 to the stationed ones, which are lists 1 and 2. From "1,3,5;2,4", kind 1
    // gives 2 and 4.
    const skill = String(TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.skill ?? '');
    return splitList(skill.split(';')[kind]).map(Number);
  }

  static getGradeNum(heroId: Id, kind = NORMAL, reached?: number): number {
    const hero = HeroRecords.getHeroById(heroId);
    const own = CharData.isTV() ? hero?.rank : hero?.star;
    // A given `reached` overrides the hero's own star or rank, which allows a preview. With
    // openings 1, 3, 5 and star 4 the result is 2; a hero without a record counts as 0.
    return HeroSkills.openings(heroId, kind).filter((needed) => needed <= (reached ?? own ?? 0)).length;
  }

  static getLockRank(index: number, heroId: Id, kind: number): number {
    // The answer -1 stands both for an edition that does not open skills by rank and for an index
    // that has no opening.
    return CharData.isTV() ? (HeroSkills.openings(heroId, kind)[index] ?? -1) : -1;
  }

  /** What the next star that opens a skill brings: "kind:star:skill". */
  static getHeroSkillByStar(heroId: Id, star: number): string[] {
    if (CharData.isTV() || !TemplateReader.getTemplateById(TemplateReader.HERO, heroId)) return [];
    const hero = HeroRecords.getHeroById(heroId);
    const lists = HeroSkills.getHeroAllSkill(heroId);
    // Takes the first opening above the star for each kind, so the openings must be in rising
    // order. With 1,3,5 for fighting, 2,4 for stationed skills and star 3, the candidates are 5
    // and 4; the nearest is 4, so just the stationed skill at index 1 is returned. Equal stars
    // return both.
    const next = [0, 1].flatMap((kind) => {
      const openings = HeroSkills.openings(heroId, kind);
      const index = openings.findIndex((needed) => needed > star);
      return index < 0 ? [] : [{ kind, index, star: openings[index] }];
    });
    // With no opening left this is Infinity, which does no harm because the list below is then
    // empty too.
    const nearest = Math.min(...next.map((entry) => entry.star));
    return next.flatMap(({ kind, index, star: needed }) => {
      // The shift by one skips the plain attack, which has no openings.
      const skill = lists[kind + 1][index];
      const level = (kind ? hero?.ASkLv : hero?.FSkLv)?.[index] ?? 0;
      return needed === nearest && skill && level <= 0 ? [`${kind}:${needed}:${skill}`] : [];
    });
  }

  /** Laid over a skill that is locked. */
  static getSkillMask(index: number, heroId: Id, kind: number): string {
    // Talents share one opening star, so this comes before the edition is looked at.
    if (kind === TALENT) return TemplateReader.getLanguageById(STAR, HeroSkills.TFStar);
    return TemplateReader.getLanguageById(
      CharData.isTV() ? TRAINING_RANK : STAR,
      HeroSkills.openings(heroId, kind)[index] ?? '',
    );
  }

  static getSkillStarTip(index: number, heroId: Id, kind: number): string {
    if (CharData.isTV()) return TemplateReader.getLanguageById(OPENS_BY_TRAINING);
    return TemplateReader.getLanguageById(OPENS_AT_STAR, HeroSkills.openings(heroId, kind)[index] ?? '');
  }

  // Talent skills: "position:kind:skill,…"

  static getTalentSkill(talentSkill: string, index: number): string[] {
    return (
      String(talentSkill ?? '')
        .split(',')
        [index]?.split(':') ?? []
    );
  }

  static getTalent(talentSkill: string): number[] {
    return talents(talentSkill).map(({ skill }) => skill);
  }

  /** The talent skill in effect at a position; a later one takes the place of those before. */
  static getTalentSkillAry(talentSkill: string, position: number): number[] {
    // Relies on positions rising through the text. For "1:0:501,3:0:502,5:0:503" and position 4,
    // the first two entries pass and the last of them, 502, is returned. Before the first position
    // the list is empty.
    return talents(talentSkill)
      .filter((entry) => entry.position <= position)
      .slice(-1)
      .map(({ skill }) => skill);
  }

  static getRightTalentIDX(hero: HeroDataClass): number {
    // The index of the last talent reached, or -1 when there is none, so that isTalentActive is
    // then false even for index 0.
    return talents(hero.talentSkill).filter((entry) => entry.position <= hero.talentSite).length - 1;
  }

  static isTalentActive(hero: HeroDataClass, index = 0): boolean {
    return index <= HeroSkills.getRightTalentIDX(hero);
  }

  // What they do

  static getSkillAttributes(skillId: Id, level: number, _kind = 0, source = 0, part = 0): SkillValue[] {
    const row = TemplateReader.getTemplateById(TemplateReader.SKILL, skillId);
    return row ? skillValues(row, level, source === 1, part) : [];
  }

  /** The attribute that a stationed skill raises, and by how much. */
  static getSkillSAttributes(skillId: Id, _level: Id = 1, _heroId: Id = 0): SkillValue[] {
    const prop = String(TemplateReader.getTemplateById(TemplateReader.SKILLS, skillId)?.prop ?? '');
    // The first value names the attribute and the rest are amounts; getStationedSkillAttr and
    // getSkillSDesc depend on that order.
    return prop ? prop.split('_').map(readValue) : [];
  }

  static getStationedSkillAttr(heroId: Id, buildingId: Id): SkillValue[] | null {
    const raised = splitList(TemplateReader.getTemplateById(TemplateReader.BUILD, buildingId)?.propertyS);
    const hero = HeroRecords.getHeroById(heroId);
    const skills = hero?.ASkId ?? HeroSkills.getHeroAllSkill(heroId)[2];
    // The first skill that has a level and raises an attribute listed for the building wins; later
    // ones are not added to it. A hero without a record is reckoned at the level from the
    // settings, and a skill below level 1 yields no values and so cannot match.
    for (const [i, skill] of skills.entries()) {
      const level = hero ? hero.ASkLv[i] : Number(TemplateReader.getGameConfig(105007));
      const values = level >= 1 ? HeroSkills.getSkillSAttributes(skill, level, heroId) : [];
      if (raised.includes(String(values[0]))) return values;
    }
    return null;
  }

  static getSkillCommonDesc(skillId: Id, level = 1, _kind = 0, text = '', flag = 0): string {
    return text + describe(skillId, level, flag, true);
  }

  static getSkillDesc(skillId: Id, level: Id = 1, _heroId: Id = 0, text = '', flag = 0): string {
    return HeroSkills.getSkillCommonDesc(skillId, Number(level), 0, text, flag);
  }

  static getTempleDesc(skillId: Id, level: Id = 1, text = '', _flag = 0): string {
    // Passing false leaves out a skill that the first one teaches by 'getskill', while its `nxt`
    // rows are still described.
    return text + describe(skillId, Number(level), 0, false);
  }

  static getSkillSDesc(skillId: Id, level: Id = 1, heroId: Id = 0, flag = 0): string {
    // Drops the attribute in front, so that the text is filled with the amounts alone.
    const values = HeroSkills.getSkillSAttributes(skillId, level, heroId).slice(1);
    return ComFunConfig.formateSkill(
      String(TemplateReader.getTemplateById(TemplateReader.SKILLS, skillId)?.desc ?? ''),
      values,
      0,
      flag,
    );
  }

  static getSkillDescs(skillIds: readonly Id[], heroId: Id): string {
    return skillIds.map((id) => HeroSkills.getSkillDesc(id, 1, heroId)).join('\n');
  }

  // Levels

  static getRealSkillLv(sent: number): number {
    // Needs no `this`, which lets HeroStore hand the method straight to map.
    return shownSkillLevel(sent);
  }

  static getTMLv(level: number): number {
    return countedSkillLevel(level);
  }

  static getDataLv(heroLevel: number): number {
    return shownSkillLevel(heroLevel);
  }

  static getMaxSkillLv(_kind = NORMAL): number {
    return HeroSkills.HeroSkillLv;
  }

  /** What it costs to reach a level from what the server counts now: "type:item:count". */
  static getCostAry(level: number, kind: number, quality: Id, sent: number): string {
    // The column depends on quality, so quality 4 reads `cost4`; a missing row or column gives
    // empty text, meaning no price.
    const cost = (row: number) => {
      const costs = TemplateReader.getTemplateById(TemplateReader.SKILLLV, row) as Record<string, unknown> | undefined;
      return String(costs?.[`cost${quality}`] ?? '');
    };
    // This branch prices a single row and only for kind 0, capped at the top skill level. The
    // other branch works from the level wanted and the level sent, with rows capped at the highest
    // hero level.
    if (CharData.isTV() || level < 1)
      return kind === NORMAL ? cost(Math.min(HeroSkills.getTMLv(level), HeroSkills.getMaxSkillLv(kind))) : '';
    const { item, count } = skillPrice(level, sent, (row) => cost(Math.min(row, SysGameConfig.HERO_LV_MAX)));
    return item ? `${GameDataConfig.COST_TYPE_ITEM}:${item}:${count}` : '';
  }

  /** The item (`which` 0) or the count (1) that the next level of a skill costs. */
  static getItemID(nextLevel: number, kind: number, quality: Id, which: number, sent: number): number {
    // From "2:5001:30", `which` 0 gives 5001 and 1 gives 30. An empty cost has no such parts and
    // gives 0.
    return Number(HeroSkills.getCostAry(nextLevel, kind, quality, sent).split(':')[which === 0 ? 1 : 2] ?? 0);
  }

  /** Whether the player lacks something of a cost. */
  static setIsCanUp(cost: string): boolean {
    // An empty cost gives false, since nothing is lacking; a caller must not read that as proof
    // that a further level exists.
    return !!cost && !canPay(cost);
  }
}

/** "0:attack,1:skill|skill|…,2:skill|…" */
function skillLists(template: HeroRow | undefined): number[][] {
  // New arrays on each call, which awaken and the resonance step may change in place.
  // "0:11,1:21|22,2:31" becomes [11], [21, 22] and [31]; a kind left out stays an empty list.
  const lists: number[][] = [[], [], []];
  for (const group of splitList(template?.sk)) {
    const [kind, ids = ''] = group.split(':');
    lists[Number(kind)] = splitList(ids, '|').map(Number);
  }
  return lists;
}

function awaken(skills: number[], star: number): void {
  // The star must be above this limit, not just equal to it.
  if (star <= GameDataConfig.HERO_WITHOUT_UPSKILL) return;
  // Capped by the number of skills, as adding the shift to a missing entry would write NaN into
  // the list.
  const count = Math.min(HeroSkills.getSkillNumByStar(star), skills.length);
  for (let i = 0; i < count; i++) skills[i] += GameDataConfig.HERO_UP_SKILL;
}

function talents(talentSkill: string): { position: number; skill: number }[] {
  return splitList(talentSkill).map((entry) => {
    const [position, , skill] = entry.split(':').map(Number);
    return { position, skill };
  });
}

/** The text of a skill and of those that it sets off. */
function describe(skillId: Id, level: number, flag: number, withLearned: boolean): string {
  const find = (id: unknown) => TemplateReader.getTemplateById(TemplateReader.SKILL, id as Id);
  const first = find(skillId);
  const rows = chain(first, (row) => {
    // A `nxt` row takes precedence, so a 'getskill' is followed only from a row that has none.
    // Rows taught by a later link are followed in both modes.
    if (Number(row.nxt)) return find(row.nxt);
    return row.action === 'getskill' && (withLearned || row !== first) ? find(row.actParam) : null;
  });
  return rows
    .map((row) => {
      // The text is filled twice, each time with another set of values: the second pass works on
      // the result of the first, so their order matters.
      const filled = ComFunConfig.formateSkill(String(row.desc ?? ''), skillValues(row, level), 0, flag);
      return ComFunConfig.formateSkill2(filled, skillValues(row, level, true), flag);
    })
    .join('');
}

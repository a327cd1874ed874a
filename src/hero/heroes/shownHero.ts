import { num } from '../../core/num';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { Messages } from '../../generated/proto/messages';
import { getHeroMaxProp, getTempleData, refreshProps } from './attributeSums';
import { fieldsOf, jobOf } from './heroRecord';
import { shownSkillLevel, SKILL_TOP } from './skillLevels';
import { skillsOf } from './skillSets';
import { getMaxTalent } from './talents';
import { getMaxRank } from '../troops/trainingRanks';
import { wornCards } from '../wornCards';

type HeroInfo = Messages['ProtoHero.HeroInfo'];
type Id = number | string;

const NO_POWER_SHOWN = 2222;
const NO_CARDS = '1,true,0,0;2,false,0,0;3,false,0,0;4,false,0,0';

/**
 * Data of a hero for the detail and share panels. `source` is the server's record of a hero, also of another player, or
 * a row of the hero table. With `isMax`, level, stars and all other upgrades are at their maximum.
 */
export function getHeroData(
  source: Partial<HeroInfo> & { id?: Id; shareType?: unknown; skChange?: Record<number, Id> },
  isMax = false,
  propKeys: readonly string[] | null = null,
  innerKeys: readonly string[] | null = null,
) {
  const id = Number(source.defId || source.id || 0);
  const template = TemplateReader.getTemplateById(TemplateReader.HERO, id);
  const shown = { attributes: source.shareType && template ? getTempleData(template) : {} };
  if (!source.shareType) {
    if (propKeys) refreshProps(propKeys, source.propvalue ?? [], shown);
    if (innerKeys) refreshProps(innerKeys, source.propsvalue ?? [], shown);
  }

  const [secondJob, jobSite] = jobOf(source.jobStr ?? '');
  const skill = (level: number | undefined) => shownSkillLevel(level ?? 0);
  const hero = {
    uid: num(source.heroUid),
    id,
    lv: source.lv || 0,
    rank: source.rank ?? 1,
    star: source.star ?? 0,
    attributes: shown.attributes,
    FSkLv0: skill(source.sk1Lv),
    FSkLv1: skill(source.sk2Lv),
    FSkLv2: skill(source.sk3Lv),
    FSkLv3: skill(source.sk4Lv),
    ASkLv0: source.inSk1Lv || 0,
    ASkLv1: source.inSk2Lv || 0,
    ASkLv2: source.inSk3Lv || 0,
    ASkLv3: source.inSk4Lv || 0,
    strength: num(source.power) || NO_POWER_SHOWN,
    talentSite: source.talentSite || 0,
    secondJob,
    jobSite,
    phantomInfo: (source.phantomBodyInfo || NO_CARDS).split(';'),
    aryPhantomCards: [] as object[],
    attackId: 0,
    FSkId: [] as number[],
    ASkId: [] as number[],
    ...fieldsOf(template),
  };

  if (isMax) Object.assign(hero, highestValues(id));
  if (source.quality) hero.potential = source.quality;
  hero.aryPhantomCards = wornCards(hero.phantomInfo);
  const lists = skillsOf(hero, hero.potential, source.skChange);
  if (lists) [[hero.attackId = 0], hero.FSkId, hero.ASkId] = lists;
  return hero;
}

/** Levels, stars and attributes of a hero with all upgrades, but without a second job. */
function highestValues(id: Id) {
  return {
    lv: SysGameConfig.PLAYER_MAX_LV,
    star: SysGameConfig.HERO_MAX_STAR,
    rank: getMaxRank(),
    // The four battle skills.
    FSkLv0: SKILL_TOP,
    FSkLv1: SKILL_TOP,
    FSkLv2: SKILL_TOP,
    FSkLv3: SKILL_TOP,
    talentSite: getMaxTalent(),
    attributes: getHeroMaxProp(id),
    secondJob: 0,
    jobSite: 0,
  };
}

/**
 * Data of a hero for a window: from the server's record `heroData` or, without one, from the hero table. `isMax`: with
 * all upgrades. A record has only the values of attributes: `propKeys` are the names of the usual ones, `innerKeys` of
 * those that count while he is stationed in a building.
 */
export function getHeroDataByType(
  shareType: unknown,
  isMax: boolean,
  heroId: Id,
  heroData: Partial<HeroInfo> | null,
  propKeys: readonly string[] | null,
  innerKeys: readonly string[] | null,
): ReturnType<typeof getHeroData> {
  const record = heroData ?? recordFromTable(heroId, shareType);
  return getHeroData(record, isMax, propKeys, innerKeys);
}

/**
 * A record for `getHeroData` of a hero without upgrades. `shareType`, the kind of the window, makes `getHeroData`
 * calculate his attributes, because a table row does not list them.
 */
function recordFromTable(heroId: Id, shareType: unknown) {
  return { ...TemplateReader.getTemplateById(TemplateReader.HERO, heroId), id: heroId, shareType };
}

import { ComFunConfig } from '../../core/ComFunConfig';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { CharData } from '../../player/CharData';
import type { HeroDataClass } from './HeroDataClass';
import { getFateHero } from './heroFates';
import { getIsUpLevel, isShowQualityRedDot } from './heroLevels';
import type { AnyHero } from './heroSouls';
import { getCanStarUP } from './heroStars';
import { isUnionRedP, UNION_SEEN_KEY } from './heroUnions';
import { isBestFive } from './ownHeroes';
import { TALENT_STAR, UNION_STAR } from './rules';
import { isTransfer } from './secondJobs';
import { isSkillLevelUp } from './skillCosts';
import { getSkChangeRedp } from './skillExchange';
import { isTrain } from './talents';
import { canTrain } from '../troops/trainingRanks';
import { hasFreeCard, hasFreePlace } from '../wornCards';

/** Whether a tab of the hero window has a red dot. Most tabs have one only for the five strongest heroes. */
export function HeroGetRed(tab: number, hero: HeroDataClass): boolean {
  const Idx = FunctionManageIdx;
  const isOwned = !!hero.uid;
  if (!isOwned || !isOpen(tab)) return false;
  switch (tab) {
    case Idx.HERO_ASCEND_STAR:
      return getCanStarUP(hero);
    case Idx.HERO_ENTANGLEMENT:
      // The tab has both the fates and the skill exchanges.
      return getFateHero(hero) || getSkChangeRedp(hero);
    case Idx.HERO_PHANTOM:
      return canWearCard(hero);
    default:
      return isBestFive(hero.id) && hasDotForStrongest(tab, hero);
  }
}

/** Whether the player can put a phantom card into a slot of a hero whom he uses. */
function canWearCard(hero: HeroDataClass): boolean {
  const isUsed = isBestFive(hero.id) || !!ManageBasis.PlayerGroupsData?.getGroups(hero.id);
  return isUsed && hasFreePlace(hero) && hasFreeCard(hero, 'hero');
}

/** Whether one of the tabs that count only for the five strongest heroes has a red dot. */
function hasDotForStrongest(tab: number, hero: HeroDataClass): boolean {
  const Idx = FunctionManageIdx;
  switch (tab) {
    case Idx.HERO_LV:
      return getIsUpLevel(hero);
    case Idx.HERO_SKILL:
      return isSkillLevelUp(hero);
    case Idx.HERO_QUALITYID:
      return isShowQualityRedDot(hero);
    case Idx.HERO_TRAINGING:
      return canTrain(hero);
    case Idx.HERO_TALENT:
      // `isTrain` is about the next talent, not about the hero's training.
      return hero.star >= TALENT_STAR && isTrain(hero);
    case Idx.HERO_TRANSFER:
      // The hero can choose a second job, or learn its next step.
      return isTransfer(hero);
    case Idx.HERO_UNION:
      return hero.star >= UNION_STAR && canMarkUnion(hero) && isUnionRedP(hero);
    default:
      return false;
  }
}

/** Whether the union page can have a red dot. A look at the page removes it for the day, except at the highest star. */
function canMarkUnion(hero: HeroDataClass): boolean {
  const seenAt = ComFunConfig.LoadLocalUserData(UNION_SEEN_KEY + hero.uid);
  const isUnseen = !seenAt || String(seenAt) === '0';
  return hero.star >= GameDataConfig.HERO_STAR || isUnseen;
}

/** The tabs that the hero window shows for a hero, in order. */
export function btnSelectVis(_hero: AnyHero): number[] {
  return GameDataConfig.HERO_FUNCTION_LEVEL.filter(isOpen);
}

/** Whether the heroes have enough power for the next level of the war god, who exists only in some editions. */
export function islevelWuSheng(): boolean {
  // "needed power:total power at the start of the level:attributes:highest level"
  const [neededPower, powerAtStart, , highestLevel] = String(CharData.m_wushengInfo ?? '')
    .split(':')
    .map(Number);
  const gainedPower = CharData.totalwushengPower - powerAtStart;
  const canRise = neededPower > 0 && CharData.wushengLv < highestLevel;
  return CharData.isTV() && canRise && gainedPower >= neededPower;
}

/** Whether the player can visit a hero in a city, for free or with a visit token. */
export function isHadVist(): boolean {
  if (!isOpen(FunctionManageIdx.HERO_FRANGMENT)) return false;
  const tokens = CharData.getResValue(GameDataConfig.RESOURCE_ID_VISIT);
  const cities = [...ManageBasis.classes.WorldMapData.WCityDataS.values()];
  return cities.some(
    (city) => city.passHeroValid && (city.baifangFreeTimes > 0 || (city.baifangTimes > 0 && tokens > 0)),
  );
}

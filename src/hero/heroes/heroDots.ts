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
import { isUnionRedP } from './heroUnions';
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
  if (!hero.uid) return false;
  if (tab === Idx.HERO_ASCEND_STAR) return getCanStarUP(hero);
  if (!isOpen(tab)) return false;
  const best = isBestFive(hero.id);
  if (tab === Idx.HERO_PHANTOM) {
    return (
      hasFreePlace(hero) && (best || !!ManageBasis.PlayerGroupsData?.getGroups(hero.id)) && hasFreeCard(hero, 'hero')
    );
  }
  if (tab === Idx.HERO_ENTANGLEMENT) return getFateHero(hero) || getSkChangeRedp(hero);
  if (!best) return false;
  switch (tab) {
    case Idx.HERO_LV:
      return getIsUpLevel(hero);
    case Idx.HERO_SKILL:
      return isSkillLevelUp(hero);
    case Idx.HERO_QUALITYID:
      return isShowQualityRedDot(hero);
    case Idx.HERO_TRAINGING:
      return canTrain(hero, 'some');
    case Idx.HERO_TALENT:
      return hero.star >= TALENT_STAR && isTrain(hero);
    case Idx.HERO_TRANSFER:
      return isTransfer(hero);
    case Idx.HERO_UNION: {
      const seen = ComFunConfig.LoadLocalUserData(`local${hero.uid}`);
      const unseen = hero.star >= GameDataConfig.HERO_STAR || !seen || String(seen) === '0';
      return hero.star >= UNION_STAR && unseen && isUnionRedP(hero);
    }
    default:
      return false;
  }
}

/** The tabs that the hero window shows for a hero, in order. */
export function btnSelectVis(_hero: AnyHero): number[] {
  return GameDataConfig.HERO_FUNCTION_LEVEL.filter(isOpen);
}

export function islevelWuSheng(): boolean {
  const [need, start, , most] = String(CharData.m_wushengInfo ?? '')
    .split(':')
    .map(Number);
  return CharData.isTV() && need > 0 && CharData.wushengLv < most && CharData.totalwushengPower - start >= need;
}

export function isHadVist(): boolean {
  if (!isOpen(FunctionManageIdx.HERO_FRANGMENT)) return false;
  const tokens = CharData.getResValue(GameDataConfig.RESOURCE_ID_VISIT);
  const cities = [...ManageBasis.classes.WorldMapData.WCityDataS.values()];
  return cities.some(
    (city) => city.passHeroValid && (city.baifangFreeTimes > 0 || (city.baifangTimes > 0 && tokens > 0)),
  );
}

import { getWishKaku } from '../recruit/wishCandidates';
import { getHeroFromKaku, getInnHero } from '../recruit/poolContents';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';
import { POOL_KINDS } from '../recruit/poolRules';
import { PubTab } from '../recruit/PubTab';
import { getDataByDefineType } from './heldActivities';

// Chooses the heroes that the notices of tavern events show, at most `MOST`.

const MOST = 5;
// Grades of heroes: values of the column `potential`
const SS = 5;
const SSS = 6;

const gradeOf = (id: number) => Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential);

/** Up to five heroes of the highest grade. If there are fewer, heroes of the second grade are added. */
export function bestOf(heroes: readonly number[]): number[] {
  const best = heroes.filter((id) => gradeOf(id) >= SSS);
  if (best.length >= MOST) return ComFunConfig.randArrayValue(best, MOST);
  return [...best, ...heroes.filter((id) => gradeOf(id) === SS)].slice(0, MOST);
}

function fromGodPool(): number[] {
  const boxes = getWishKaku(PubTab.God);
  const heroes = boxes?.get(2)?.length ? boxes.get(2)! : (boxes?.get(3) ?? []);
  return ComFunConfig.randArrayValue(heroes, MOST);
}

function fromAllRealms(): number[] | null {
  const event = getDataByDefineType(ActivityDefineType.PUB_CROSS_SERVER)?.mapOtherInfo;
  if (!event) return null;
  const pool = 100 * (event.season ?? 0) + (event.card ?? 0);
  return bestOf(getHeroFromKaku(POOL_KINDS[PubTab.CROSS_SERVER], SSS, pool));
}

const BY_NOTICE: Record<number, () => number[] | null> = {
  6401: () => bestOf(getInnHero()),
  6501: fromGodPool,
  7101: fromAllRealms,
};

/** Heroes that a notice shows as rewards, or null if the notice defines its own rewards. */
export function heroesOfNotice(id: number): string[] | null {
  const heroes = BY_NOTICE[id]?.() ?? null;
  return heroes && heroes.map((hero) => `${GameDataConfig.COST_TYPE_HERO}:${hero}:0`);
}

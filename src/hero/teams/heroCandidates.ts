import { BanLogic } from './BanLogic';
import { HeroData } from '../heroes/HeroData';
import { HeroDataClass } from '../heroes/HeroDataClass';
import { BARRED, EXCLUDED, FREE, HeroTeam_Hero } from './HeroTeam_Hero';

/**
 * The player's heroes as candidates for a team, each marked as free, used elsewhere (its uid is in `usedUids`) or
 * forbidden by the `rules` of the battle, which `BanLogic` reads. `keepUsed` false leaves out the heroes used
 * elsewhere.
 */
export function heroCandidates(
  rules = '',
  usedUids: readonly string[] | null = null,
  keepUsed = true,
): HeroTeam_Hero[] {
  const heroes = rules ? new BanLogic(rules).parseAllowHero(HeroData.getHero()) : HeroData.getHero();
  const markOf = (hero: HeroDataClass) => {
    if (hero.isForbidden) return BARRED;
    return usedUids?.includes(String(hero.uid)) ? EXCLUDED : FREE;
  };
  const candidates = Object.values(heroes).map((hero) =>
    Object.assign(new HeroTeam_Hero(hero), { nForbiddenType: markOf(hero) }),
  );
  return keepUsed ? candidates : candidates.filter(({ nForbiddenType }) => nForbiddenType !== EXCLUDED);
}

import { BanLogic } from './BanLogic';
import { HeroData } from '../heroes/HeroData';
import { BARRED, EXCLUDED, FREE, HeroTeam_Hero } from './HeroTeam_Hero';

/**
 * The player's heroes as candidates for a team. `ban`: which heroes the battle allows, in the form that `BanLogic`
 * reads. `excluded`: uids of heroes who are used elsewhere.
 */
export function heroCandidates(
  ban = '',
  excluded: readonly string[] | null = null,
  keepExcluded = true,
): HeroTeam_Hero[] {
  const heroes = ban ? new BanLogic(ban).parseAllowHero(HeroData.getHero()) : HeroData.getHero();
  return Object.values(heroes)
    .map((hero) => {
      const candidate = new HeroTeam_Hero(hero);
      candidate.nForbiddenType = hero.isForbidden ? BARRED : excluded?.includes(String(hero.uid)) ? EXCLUDED : FREE;
      return candidate;
    })
    .filter((candidate) => keepExcluded || candidate.nForbiddenType !== EXCLUDED);
}

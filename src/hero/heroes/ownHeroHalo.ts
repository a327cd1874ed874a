import { ResConfig } from '../../core/ResConfig';
import { baseQuality } from './heroSouls';
import { getHeroById } from './ownHeroes';

/** The picture behind one of the player's heroes. Heroes whom the player does not own have their first quality. */
export const ownHeroHalo = (heroId: number): string =>
  ResConfig.getHeroHaloUrl(getHeroById(heroId)?.potential ?? baseQuality(heroId));

import { report } from '../../engine/report';
import type { CityWarSim } from './CityWarSim';

/**
 * Loads the code of the tutorial's simulated war, which is not needed otherwise, and starts the war. Without `user` the
 * war waits until the player has chosen a group.
 */
export async function startSim(user?: Parameters<CityWarSim['addUser']>): Promise<CityWarSim | null> {
  const code = await import('./CityWarSim').catch((error) => report('the code of the war does not load', error));
  if (!code) return null;
  const sim = code.CityWarSim.initSim();
  if (user) sim.addUser(...user);
  return sim;
}

import type { CityWarSim } from './CityWarSim';

/** The tutorial's war, whose code is loaded when somebody watches it. Without a user it waits for his choice. */
export async function startSim(user?: Parameters<CityWarSim['addUser']>): Promise<CityWarSim> {
  const { CityWarSim } = await import('./CityWarSim');
  const sim = CityWarSim.initSim();
  if (user) sim.addUser(...user);
  return sim;
}

import type { CityWarSim } from './CityWarSim';

/** The tutorial's war, whose code is loaded when somebody watches it. */
export async function startSim(heroId: number, name: string, uid: number): Promise<CityWarSim> {
  const { CityWarSim } = await import('./CityWarSim');
  const sim = CityWarSim.initSim();
  sim.addUser(heroId, name, uid);
  return sim;
}

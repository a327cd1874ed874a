import { runBattle } from '../../src/battle/sim/runBattle';
import type { CampaignHeroAndArmyInfo } from '../../src/battle/sim/types';
import { battleTables, rowsOf, sampleSetup, type SampleOptions } from '../../src/battle/testing/sampleBattle';
import { seeded } from '../../src/core/seeded';

/**
 * Prints how often each hero and each troop type wins, in random teams of equal level and grades. `npm run balance --
 * 10000` fights 10,000 battles instead of 4,000. With fewer battles, luck alone puts some outside of the limits.
 */
const battles = Number(process.argv[2] ?? 4000);
/** Limits of a fair share of victories, in percent. */
const LOWEST = 42;
const HIGHEST = 58;
const GRADES = [2, 3, 4, 5, 6];

console.debug = () => {};

class WinRates {
  private readonly battlesById = new Map<number, { won: number; of: number }>();

  add(id: number, won: boolean): void {
    const counts = this.battlesById.get(id) ?? { won: 0, of: 0 };
    this.battlesById.set(id, { won: counts.won + Number(won), of: counts.of + 1 });
  }

  /** Prints one line for each grade, the strongest first, and the names outside of the limits. */
  print(title: string, table: string): void {
    console.log(`\n${title}, wins in %`);
    const rates = rowsOf(table).flatMap(({ id, name, potential }) => {
      const counts = this.battlesById.get(id);
      return counts ? [{ name, potential, share: (100 * counts.won) / counts.of }] : [];
    });
    for (const grade of GRADES) {
      const line = rates
        .filter(({ potential }) => potential === grade)
        .sort((a, b) => b.share - a.share)
        .map(({ name, share }) => `${name} ${share.toFixed(0)}`);
      if (line.length) console.log(`  ${grade}: ${line.join(', ')}`);
    }
    const outside = rates.filter(({ share }) => share < LOWEST || share > HIGHEST).map(({ name }) => name);
    console.log(outside.length ? `  Outside ${LOWEST}-${HIGHEST} %: ${outside.join(', ')}` : '  Fair.');
  }
}

/** Fights a battle of two equal teams and counts a victory or a defeat for each unit. */
function fight(options: SampleOptions, count: (unit: CampaignHeroAndArmyInfo, won: boolean) => void): void {
  const setup = sampleSetup({ ...options, even: true });
  const attackerWon = runBattle(setup, battleTables()).star > 0;
  for (const unit of setup.atkInfos) count(unit, attackerWon);
  for (const unit of setup.defInfos) count(unit, !attackerWon);
}

console.log(`Fighting ${battles * 1.5} battles. 1,000 take about half a minute.`);
const heroes = new WinRates();
for (let seed = 1; seed <= battles; seed++) fight({ seed }, ({ heroInfo }, won) => heroes.add(heroInfo.defId, won));
heroes.print('heroes', 'Hero');

// All troops in a battle have the same grade, so that only the troop types differ.
const troops = new WinRates();
const armies = rowsOf('Army');
for (let seed = 1; seed <= battles / 2; seed++) {
  const random = seeded(seed);
  const equals = armies.filter(({ quality }) => quality === 3 + (seed % 4));
  const troopOf = () => equals[Math.floor(random() * equals.length)].id;
  fight({ seed, troopOf }, ({ armyInfo }, won) => troops.add(armyInfo!.defId, won));
}
troops.print('troops', 'Army');

import { runBattle } from '../../src/battle/sim/runBattle';
import type { CampaignHeroAndArmyInfo } from '../../src/battle/sim/types';
import { battleTables, rowsOf, sampleSetup, type SampleOptions } from '../../src/battle/testing/sampleBattle';
import { seeded } from '../../src/core/seeded';

/**
 * How often each hero and each troop type wins, over random line-ups of equal level and grades.
 * `npm run balance -- 10000` fights more than the usual 4,000 battles; with fewer, luck alone brings some outside the limits.
 */
const battles = Number(process.argv[2] ?? 4000);
const LOWEST = 42;
const HIGHEST = 58;

console.debug = () => {};

class Record {
  private readonly fought = new Map<number, { won: number; of: number }>();

  add(id: number, won: boolean): void {
    const own = this.fought.get(id) ?? { won: 0, of: 0 };
    this.fought.set(id, { won: own.won + Number(won), of: own.of + 1 });
  }

  /** One line for each grade, the strongest first, and who is outside the limits. */
  print(title: string, table: string): void {
    console.log(`\n${title}, wins in %`);
    const rates = rowsOf(table).flatMap(({ id, name, potential }) => {
      const record = this.fought.get(id);
      return record ? [{ name, potential, share: (100 * record.won) / record.of }] : [];
    });
    for (const grade of [2, 3, 4, 5, 6]) {
      const line = rates
        .filter(({ potential }) => potential === grade)
        .sort((a, b) => b.share - a.share)
        .map(({ name, share }) => `${name} ${share.toFixed(0)}`);
      if (line.length) console.log(`  ${grade}: ${line.join(', ')}`);
    }
    const unfair = rates.filter(({ share }) => share < LOWEST || share > HIGHEST).map(({ name }) => name);
    console.log(unfair.length ? `  Outside ${LOWEST}-${HIGHEST} %: ${unfair.join(', ')}` : '  Fair.');
  }
}

/** Whoever took part in one battle of two equal teams has won it or lost it. */
function fight(options: SampleOptions, count: (unit: CampaignHeroAndArmyInfo, won: boolean) => void): void {
  const setup = sampleSetup({ ...options, even: true });
  const attackerWon = runBattle(setup, battleTables()).star > 0;
  for (const unit of setup.atkInfos) count(unit, attackerWon);
  for (const unit of setup.defInfos) count(unit, !attackerWon);
}

const heroes = new Record();
for (let seed = 1; seed <= battles; seed++) fight({ seed }, ({ heroInfo }, won) => heroes.add(heroInfo.defId, won));
heroes.print('heroes', 'Hero');

// All troops of one battle are of one grade, whoever leads them.
const troops = new Record();
const armies = rowsOf('Army');
for (let seed = 1; seed <= battles / 2; seed++) {
  const random = seeded(seed);
  const equals = armies.filter(({ quality }) => quality === 3 + (seed % 4));
  const troopOf = () => equals[Math.floor(random() * equals.length)].id;
  fight({ seed, troopOf }, ({ armyInfo }, won) => troops.add(armyInfo!.defId, won));
}
troops.print('troops', 'Army');

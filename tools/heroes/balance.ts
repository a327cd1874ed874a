import { runBattle } from '../../src/battle/sim/runBattle';
import { battleTables, rowsOf, sampleSetup } from '../../src/battle/testing/sampleBattle';

/**
 * How often each hero wins, over random line-ups of equal level and grades.
 * `npx tsx tools/heroes/balance.ts 5000` fights more than the usual 2,000 battles.
 */
const battles = Number(process.argv[2] ?? 2000);
const [LOWEST, HIGHEST] = [42, 58];

console.debug = () => {};
const fought = new Map<number, { won: number; of: number }>();
for (let seed = 1; seed <= battles; seed++) {
  const setup = sampleSetup({ seed, even: true });
  const attackerWon = runBattle(setup, battleTables()).star > 0;
  for (const [team, won] of [
    [setup.atkInfos, attackerWon],
    [setup.defInfos, !attackerWon],
  ] as const)
    for (const { heroInfo } of team) {
      const record = fought.get(heroInfo.defId) ?? { won: 0, of: 0 };
      fought.set(heroInfo.defId, { won: record.won + Number(won), of: record.of + 1 });
    }
}

const rates = rowsOf('Hero').map(({ id, name, potential }) => {
  const { won, of } = fought.get(id) ?? { won: 0, of: 0 };
  return { id, name, potential, share: (100 * won) / of };
});
for (const grade of [2, 3, 4, 5, 6]) {
  const heroes = rates.filter(({ potential }) => potential === grade).sort((a, b) => b.share - a.share);
  console.log(`${grade}: ${heroes.map(({ name, share }) => `${name} ${share.toFixed(0)}`).join(', ')}`);
}
const unfair = rates.filter(({ share }) => share < LOWEST || share > HIGHEST);
console.log(unfair.length ? `Outside ${LOWEST}-${HIGHEST} %: ${unfair.map(({ name }) => name).join(', ')}` : 'Fair.');

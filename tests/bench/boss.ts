import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { runningActivities } from '../../server/activities/schedule';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { fightOf } from '../../server/contests/bossFight';
import { WEDNESDAY } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { Store } from '../../server/core/Store';
import { DAY } from '../../src/core/day';
import { BossActivityID } from '../../src/events/boss/bossRules';

const PLAYERS = 500;
const SECONDS = Number(process.env.SECONDS ?? 10);
const PLAYER_LEVEL = 30;

/** Measures the server's processor time while hundreds of players attack the world boss, each every thirty seconds. */
export async function run(): Promise<string[]> {
  const data = mkdtempSync(join(tmpdir(), 'boss-'));
  const store = new Store(data);
  for (let i = 0; i < PLAYERS; i++) attributesOf(store.login(`striker${i}`, 'x', WEDNESDAY)!)[LEVEL] = PLAYER_LEVEL;
  store.close();
  const server = await startServer({ data });
  const bossAt = (now: number) =>
    runningActivities({ server, now }).find(
      ({ define, start }) => define.id === BossActivityID.WMAPBoss && start > server.now,
    );
  let day = server.now;
  while (!bossAt(day)) day += DAY / 48;
  const { start } = bossAt(day)!;
  // Let the players log in half an hour before the boss appears, so that the logins are not measured.
  server.clockOffset += start - DAY / 48 - server.now;
  const child = spawn(process.execPath, ['--import', 'tsx', 'tests/bench/clients/strikers.ts', String(server.port)], {
    env: { ...process.env, STRIKERS: String(PLAYERS), SECONDS: String(SECONDS) },
    stdio: ['pipe', 'pipe', 'inherit'],
  });
  try {
    const line = () => new Promise<string>((resolve) => child.stdout.once('data', (text) => resolve(String(text))));
    await line();
    server.clockOffset += start + 1 - server.now;
    while (!fightOf(server).start) await new Promise((resolve) => setTimeout(resolve, 100));
    // The boss must survive the measurement.
    (fightOf(server) as { life: number }).life = 1e15;
    const before = process.cpuUsage();
    child.stdin.write('go\n');
    const seen = JSON.parse(await line()) as { strikes: number; damage: number; spread: number[]; missing: number };
    const { user, system } = process.cpuUsage(before);
    const { hurt, damages } = fightOf(server);
    const counted = Object.values(damages).reduce((sum, one) => sum + one, 0);
    return [
      `${seen.strikes} attacks of ${PLAYERS} players in ${SECONDS} s, ${hurt === seen.damage && counted === hurt ? 'each counted once' : `COUNTED WRONGLY: ${hurt}, ${counted}, ${seen.damage}`}`,
      `time between the first and the last player who receives an attack: ${seen.spread.map((ms) => ms.toFixed(0)).join(' / ')} ms (middle / 99 of 100 / worst), ${seen.missing} did not reach all players`,
      `${((user + system) / 1e4 / SECONDS).toFixed(0)} % of one core`,
    ];
  } finally {
    child.kill();
    await server.close();
    rmSync(data, { recursive: true, force: true });
  }
}

import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { WEDNESDAY } from '../../server/core/GameServer';
import { hashPassword } from '../../server/core/passwords';
import { Store } from '../../server/core/Store';
import { marchesOn } from '../../server/field/marches';
import { refillSites } from '../../server/field/siteRefills';
import { heroesOf } from '../../server/heroes/heroes';
import { startServer } from '../../server/main';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { groupsOf, newGroup } from '../../server/troops/groups';
import type { Marcher } from './clients/marchers';
import { resources } from './land';

const PLAYERS = Number(process.env.PLAYERS ?? 1000);
const SECONDS = Number(process.env.SECONDS ?? 10);
const FIELD_MAP_LEVEL = 12;
const sleep = (seconds: number) => new Promise((resolve) => setTimeout(resolve, seconds * 1000));

/** Processor time of the server while many players watch the field map and send their teams. */
export async function run(): Promise<string[]> {
  const data = mkdtempSync(join(tmpdir(), 'land-'));
  const store = new Store(data);
  // All accounts share one hash, since hashing a password is slow on purpose.
  const secret = hashPassword('x');
  const players = Array.from({ length: PLAYERS }, (_, i) => {
    const name = `marcher${i}`;
    const player = store.login(name, 'x', WEDNESDAY, secret)!;
    attributesOf(player)[LEVEL] = FIELD_MAP_LEVEL;
    const team = [...Object.keys(heroesOf(player)).slice(0, 3), -1, -1, -1].join(',');
    const group = Object.assign(newGroup(player, WEDNESDAY), { name: 'Team', heroes: team });
    groupsOf(player).all[group.uid] = group;
    return { name, group: group.uid };
  });
  store.close();
  const server = await startServer({ data });
  refillSites(server, () => new Set());
  const sites = resources(server);
  const file = join(data, 'marchers.json');
  const orders = players.map((player, i): Marcher => {
    const targets = [7 * i, 7 * i + 3].map((place) => sites[place % sites.length]);
    return { ...player, targets: targets.map(({ x, y }) => ({ X: x, Y: y })) };
  });
  writeFileSync(file, JSON.stringify(orders));
  const child = spawn(
    process.execPath,
    ['--import', 'tsx', 'tests/bench/clients/marchers.ts', String(server.port), file],
    { stdio: ['pipe', 'pipe', 'inherit'] },
  );
  const nextOutput = () => new Promise<string>((resolve) => child.stdout.once('data', (text) => resolve(String(text))));
  try {
    await nextOutput();
    await sleep(10);
    child.stdin.write('begin');
    await nextOutput();
    const before = process.cpuUsage();
    await sleep(SECONDS);
    const { user, system } = process.cpuUsage(before);
    child.stdin.write('end');
    const [middle, most, longest] = JSON.parse(await nextOutput()) as number[];
    const share = (user + system) / 1e4 / SECONDS;
    return [
      `${[...server.everyone].length} players, ${Object.keys(marchesOn(server)).length} of their teams out: ${share.toFixed(0)} % of one core`,
      `a reply takes ${middle.toFixed(1)} ms in the middle, ${most.toFixed(0)} ms at 99 of 100, ${longest.toFixed(0)} ms at worst`,
    ];
  } finally {
    child.kill();
    await server.close();
    rmSync(data, { recursive: true, force: true });
  }
}

import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { attributes, changeAll, LEVEL } from '../../server/player/attributes';
import { placeOfArea } from '../../server/field/land';
import { Status } from '../../server/field/March';
import { marchesOn, saveMarch } from '../../server/field/marches';
import { homeOf, OWN_REALM } from '../../server/field/realms';
import { Kind, kindOf, refill, sitesOf } from '../../server/field/sites';
import { walk } from '../../server/field/marchSteps';
import { newMarch } from '../../server/field/marchTeams';
import { type GameServer, WEDNESDAY } from '../../server/core/GameServer';
import { groupsOf, newGroup } from '../../server/troops/groups';
import { heroes } from '../../server/heroes/heroes';
import { startServer } from '../../server/main';
import type { Player } from '../../server/core/Player';
import { reach } from '../../server/core/reach';
import { Store } from '../../server/core/Store';
import { seeded } from '../../src/core/seeded';
import { cellCentre, cellOfKey, type Point } from '../../src/fieldmap/grid';
import type { Marcher } from './clients/marchers';
import { withGame } from './openGame';
import type { Frames } from './page/frames';

const MARCHES = 2000;
const IN_VIEW = 60;
const PLAYERS = 1000;
const SECONDS = Number(process.env.SECONDS ?? 60);
const LEVEL_OF_THE_LAND = 12;
const sleep = (seconds: number) => new Promise((resolve) => setTimeout(resolve, seconds * 1000));

const resources = (server: GameServer): Point[] =>
  Object.entries(sitesOf(server))
    .filter(([, site]) => kindOf(site) === Kind.RESOURCE)
    .map(([key]) => cellOfKey(Number(key)));

/** Marches from everywhere to everywhere, and some around the start area. */
function crowd(server: GameServer, like: Player): void {
  const random = seeded(3);
  const sites = resources(server);
  const home = placeOfArea(homeOf(OWN_REALM));
  const team = { uid: 0, heroes: Object.keys(heroes(like)).slice(0, 3).join(','), figures: [0, 0] as [number, number] };
  const near = () => ({ x: home.x - 3 + Math.floor(random() * 7), y: home.y - 6 + Math.floor(random() * 13) });
  for (let i = 0; i < MARCHES; i++) {
    const isNear = i < IN_VIEW;
    const [from, to] = isNear ? [near(), near()] : [0, 0].map(() => sites[Math.floor(random() * sites.length)]);
    const march = newMarch(like, team, from, server.now);
    const uid = 5_000_000 + i;
    Object.assign(march, { key: `${uid},-1,-1,-1,-1,-1,0`, leader: { ...march.leader, uid, name: `March ${i}` } });
    Object.assign(march, { at: cellCentre(from.x, from.y), speed: isNear ? 2 : march.speed });
    if (!walk(server, march, cellCentre(to.x, to.y), server.now, { target: to }))
      saveMarch(server, march, { status: Status.STATIONED, target: from });
  }
}

const view = (): Promise<string[]> =>
  withGame(async ({ page, server, call }) => {
    const [line] = server.everyone;
    const missing = LEVEL_OF_THE_LAND - attributes(line.player!)[LEVEL];
    reach(server, line.player!, (context) => changeAll(context, { [LEVEL]: missing }));
    await sleep(2);
    await call('land', 'open');
    crowd(server, line.player!);
    await sleep(10);
    const { known, shown } = await call<{ known: number; shown: number }>('land', 'counts');
    const still = await call<Frames>('frames', 'watch', 10_000);
    const session = await page.context().newCDPSession(page);
    const memory = async () => {
      await session.send('HeapProfiler.collectGarbage');
      return (await session.send('Runtime.getHeapUsage')).usedSize / 2 ** 20;
    };
    await call('land', 'pan', 10_000);
    const before = await memory();
    await call('land', 'pan', SECONDS * 1000);
    const after = await memory();
    return [
      `${known} marches, ${shown} of them in view: a frame takes ${still.others.toFixed(1)} ms of script besides the ${still.drawing.toFixed(1)} ms of the renderer, ${still.median.toFixed(1)} ms together in the middle`,
      `${SECONDS} s of moving over the land: ${before.toFixed(1)} MB before, ${after.toFixed(1)} MB after`,
    ];
  });

/** Percent of a core that the server takes while so many players order their teams about. */
async function marchers(): Promise<string> {
  const data = mkdtempSync(join(tmpdir(), 'land-'));
  const store = new Store(data);
  const players = Array.from({ length: PLAYERS }, (_, i) => {
    const name = `marcher${i}`;
    const player = store.login(name, 'x', WEDNESDAY)!;
    attributes(player)[LEVEL] = LEVEL_OF_THE_LAND;
    const team = [...Object.keys(heroes(player)).slice(0, 3), -1, -1, -1].join(',');
    const group = Object.assign(newGroup(player, WEDNESDAY), { name: 'Team', heroes: team });
    groupsOf(player).all[group.uid] = group;
    return { name, group: group.uid, heroes: `${team},0` };
  });
  store.close();
  const server = await startServer({ data });
  refill(server, () => false);
  const sites = resources(server);
  const file = join(data, 'marchers.json');
  const orders = players.map((player, i): Marcher => {
    const { x, y } = sites[(i * 7) % sites.length];
    return { ...player, target: { X: x, Y: y } };
  });
  writeFileSync(file, JSON.stringify(orders));
  const child = spawn(
    process.execPath,
    ['--import', 'tsx', 'tests/bench/clients/marchers.ts', String(server.port), file],
    {
      stdio: ['ignore', 'pipe', 'inherit'],
    },
  );
  try {
    await new Promise((resolve) => child.stdout.once('data', resolve));
    await sleep(15);
    const before = process.cpuUsage();
    await sleep(SECONDS);
    const { user, system } = process.cpuUsage(before);
    const share = (user + system) / 1e4 / SECONDS;
    return `${[...server.everyone].length} players, ${Object.keys(marchesOn(server)).length} of their teams out: ${share.toFixed(0)} % of one core`;
  } finally {
    child.kill();
    await server.close();
    rmSync(data, { recursive: true, force: true });
  }
}

/** A crowd on the wide land, for who looks at it and for the server. */
export async function run(): Promise<string[]> {
  return [...(await view()), await marchers()];
}

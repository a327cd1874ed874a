import { attributesOf, changeAttributes, LEVEL } from '../../server/player/attributes';
import { placeOfArea } from '../../server/field/land';
import { MarchStatus, ElementType } from '../../src/fieldmap/rules';
import { saveMarch } from '../../server/field/marchUpdates';
import { homeOf, OWN_REALM } from '../../server/field/realms';
import { siteKindOf, sitesOf } from '../../server/field/sites';
import { walk } from '../../server/field/marchWays';
import { newMarch } from '../../server/field/marchTeams';
import type { GameServer } from '../../server/core/GameServer';
import { heroesOf } from '../../server/heroes/heroes';
import type { Player } from '../../server/core/Player';
import { changePlayer } from '../../server/core/reach';
import { seeded } from '../../src/core/seeded';
import { cellCentre, cellOfKey, type Point } from '../../src/fieldmap/grid';
import { withGame } from './openGame';
import type { Frames } from './page/frames';

const MARCHES = 2000;
const MARCHES_IN_VIEW = 60;
const SECONDS = Number(process.env.SECONDS ?? 10);
const FIELD_MAP_LEVEL = 12;
const sleep = (seconds: number) => new Promise((resolve) => setTimeout(resolve, seconds * 1000));

export const resources = (server: GameServer): Point[] =>
  Object.entries(sitesOf(server))
    .filter(([, site]) => siteKindOf(site) === ElementType.RESOURCE)
    .map(([key]) => cellOfKey(Number(key)));

/** Adds marches all over the field map, and some around the player's start area. */
function addMarches(server: GameServer, leader: Player): void {
  const random = seeded(3);
  const sites = resources(server);
  const home = placeOfArea(homeOf(OWN_REALM));
  const team = {
    uid: 0,
    heroes: Object.keys(heroesOf(leader)).slice(0, 3).join(','),
    figures: [0, 0] as [number, number],
  };
  const near = () => ({ x: home.x - 3 + Math.floor(random() * 7), y: home.y - 6 + Math.floor(random() * 13) });
  for (let i = 0; i < MARCHES; i++) {
    const isNear = i < MARCHES_IN_VIEW;
    const [from, to] = isNear ? [near(), near()] : [0, 0].map(() => sites[Math.floor(random() * sites.length)]);
    const march = newMarch(leader, team, from, server.now);
    const uid = 5_000_000 + i;
    Object.assign(march, { key: `${uid},-1,-1,-1,-1,-1,0`, leader: { ...march.leader, uid, name: `March ${i}` } });
    Object.assign(march, { at: cellCentre(from.x, from.y), speed: isNear ? 2 : march.speed });
    if (!walk(server, march, cellCentre(to.x, to.y), server.now, { target: to }))
      saveMarch(server, march, { status: MarchStatus.STATIONED, target: from });
  }
}

/** Measures the frame times and the memory of a page that shows the field map with thousands of marches. */
export const run = (): Promise<string[]> =>
  withGame(async ({ page, server, call }) => {
    const [connection] = server.everyone;
    const missing = FIELD_MAP_LEVEL - attributesOf(connection.player!)[LEVEL];
    changePlayer(server, connection.player!, (context) => changeAttributes(context, { [LEVEL]: missing }));
    await sleep(0.5);
    await call('land', 'open');
    addMarches(server, connection.player!);
    await call('land', 'waitForMarches', MARCHES);
    const { known, shown } = await call<{ known: number; shown: number }>('land', 'counts');
    const still = await call<Frames>('frames', 'watch', 5000);
    const session = await page.context().newCDPSession(page);
    const memory = async () => {
      await session.send('HeapProfiler.collectGarbage');
      return (await session.send('Runtime.getHeapUsage')).usedSize / 2 ** 20;
    };
    await call('land', 'pan', 5000);
    const before = await memory();
    await call('land', 'pan', SECONDS * 1000);
    const after = await memory();
    return [
      `${known} marches, ${shown} of them in view: a frame takes ${still.others.toFixed(1)} ms of script besides the ${still.drawing.toFixed(1)} ms of the renderer, ${still.median.toFixed(1)} ms together in the middle`,
      `${SECONDS} s of moving over the land: ${before.toFixed(1)} MB before, ${after.toFixed(1)} MB after`,
    ];
  });

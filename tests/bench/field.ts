import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { resolve } from 'node:path';
import { seeded } from '../../src/core/seeded';
import { Line } from '../../src/fieldmap/nav/Line';
import { type NavFile, NavMesh } from '../../src/fieldmap/nav/NavMesh';
import type { Spot } from '../../src/fieldmap/nav/Vector2f';

const NAV_MESH_FILE = 'build/res/resouMap/NavMeshData.json';
const PATHS = 1000;
const ROUNDS = 9;
const OTHER_LIBRARY = { name: 'navmesh', version: '2.3.1' };
const MAP_WIDTH = 32768;
const MAP_HEIGHT = 36864;

interface PeerMesh {
  findPath(from: Spot, to: Spot): Spot[] | null;
}

/** Loads another path-finding library, only to compare its speed with that of `NavMesh`. The game does not use it. */
function peerMesh({ NavPolygonsInfo }: NavFile): PeerMesh | null {
  const folder = resolve('.cache/peers');
  const archive = `${OTHER_LIBRARY.name}-${OTHER_LIBRARY.version}.tgz`;
  mkdirSync(folder, { recursive: true });
  try {
    if (!existsSync(`${folder}/package/dist`)) {
      execFileSync('npm', ['pack', `${OTHER_LIBRARY.name}@${OTHER_LIBRARY.version}`], { cwd: folder, stdio: 'ignore' });
      execFileSync('tar', ['xzf', archive], { cwd: folder });
    }
  } catch {
    return null;
  }
  const loaded = createRequire(import.meta.url)(`${folder}/package/dist/navmesh.js`);
  const Peer = (loaded.default ?? loaded.NavMesh) as new (polygons: Spot[][]) => PeerMesh;
  return new Peer(
    NavPolygonsInfo.map(({ posS }) =>
      posS.split('|').map((point) => {
        const [x, y] = point.split(',').map(Number);
        return { x, y };
      }),
    ),
  );
}

function timesOf(pairs: readonly [Spot, Spot][], find: (from: Spot, to: Spot) => unknown): number[] {
  for (const [from, to] of pairs.slice(0, 300)) find(from, to);
  return pairs
    .map(([from, to]) => {
      const start = performance.now();
      find(from, to);
      return performance.now() - start;
    })
    .sort((a, b) => a - b);
}

/** Measures how long `NavMesh` takes to find paths on the field map. */
export async function run(): Promise<string[]> {
  const file = JSON.parse(readFileSync(NAV_MESH_FILE, 'utf8')) as NavFile;
  const mesh = new NavMesh(file);
  const random = seeded(7);
  const spot = (): Spot => ({ x: Math.floor(random() * MAP_WIDTH) + 0.5, y: Math.floor(random() * MAP_HEIGHT) + 0.5 });
  const pairs: [Spot, Spot][] = [];
  while (pairs.length < PATHS) {
    const pair: [Spot, Spot] = [spot(), spot()];
    if (mesh.findPath(...pair)) pairs.push(pair);
  }
  const blocked = pairs.filter(([from, to]) => {
    const way = mesh.findPath(from, to)!;
    return way.slice(1).some((point, i) => {
      const line = Line.of(way[i], point);
      return mesh.NoMovePolygons.some(({ edges }) => edges.some((edge) => edge.IsTwoLineSegmentIntersect(line)));
    });
  });
  const find = (from: Spot, to: Spot) => mesh.findPath(from, to);
  const own = timesOf(pairs, find);
  const result = [
    `${PATHS} ways over ${file.NavPolygonsInfo.length} pieces of ground: ${own[PATHS / 2].toFixed(3)} ms in the middle, ${own[PATHS * 0.95].toFixed(2)} ms at 95 of 100; ${blocked.length} lead through an obstacle`,
  ];
  const peer = peerMesh(file);
  if (!peer) return [...result, `${OTHER_LIBRARY.name} could not be fetched to compare with`];
  const sum = (times: number[]) => times.reduce((total, time) => total + time, 0);
  // `findPath` also leads around obstacles on the ground, which the other library cannot do. So the search alone is
  // compared too.
  const search = (from: Spot, to: Spot) => mesh.search.search(mesh.getNavByPoint(from)!, mesh.getNavByPoint(to)!, from);
  // The three methods take turns, so that a busy machine slows down all of them equally.
  const rounds = Array.from({ length: ROUNDS }, () =>
    [find, search, (from: Spot, to: Spot) => peer.findPath(from, to)].map((way) => sum(timesOf(pairs, way))),
  );
  const [whole, alone] = [0, 1].map(
    (which) => rounds.map((times) => times[which] / times[2]).sort((a, b) => a - b)[ROUNDS >> 1],
  );
  return [
    ...result,
    `they take ${whole.toFixed(2)} times as long as those of ${OTHER_LIBRARY.name}, the search alone ${alone.toFixed(2)} times`,
  ];
}

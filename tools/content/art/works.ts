import type { Work } from '../kept/keptDrawings';
import { beastRole, heroRole, MONSTERS, type Role, TOWNSFOLK, troopRole } from '../figures/cast';
import { SIDES } from '../draw/ink';
import { hashFolders } from '../files';
import { effectNames } from '../effects/effects';
import { rowsOf } from '../tables';
import { gameName } from './login';
import { skeletonNames, victory } from './skeletons';

/** Value of `etype` in the table Effect for effects that have a drawing for each direction. */
const EIGHT_DIRECTIONS = 2;
/** Persons who are not in the table Hero. They only speak in windows, such as the adviser. */
const PRESENTERS = ['1019', '3015', '3025', '40001'];
/** The soldier who runs along the road in the window GUIDE_MISSION_REWARDS. */
const RUNNER = '3019';

const idsOf = (table: string) => rowsOf(table).map(({ id }) => String(id));

/** Frame animations of units and effects for battles, and skeletons (animations of jointed figures) for windows. */
export function artWorks(): Work[] {
  const code = hashFolders(
    ['figures', 'people', 'items', 'atlas.ts', 'art/FrameSheet.ts'].map((name) => `tools/content/${name}`),
  );
  const atlas = (path: string, source: string, name: string, ...args: unknown[]): Work => ({
    files: [`${path}.atlas`, `${path}.png`],
    source,
    name,
    args: [path, ...args, code],
  });
  const unit = (kind: string, id: string, role: Role) =>
    atlas(`res/atlas/${kind}/${id}/figure`, 'art/units.ts', 'drawRole', role, kind === 'enemy' ? 'army' : kind);
  const skeleton = (name: string, role: Role | null = null): Work => ({
    files: [`res/spine/${name}.sk`, `res/spine/${name}.png`],
    source: 'art/skeletons.ts',
    name: 'buildSkeleton',
    args: [name, role, code, ...(name === 'win' ? [victory()] : [])],
  });
  const effects = new Set(effectNames());
  for (const { name, etype } of rowsOf('Effect')) {
    if (Number(etype) !== EIGHT_DIRECTIONS) effects.add(String(name));
    else for (let direction = 0; direction < 5; direction++) effects.add(`${name}_${direction}`);
  }
  const heroes = idsOf('Hero').filter((id) => !MONSTERS.includes(id));
  const troops = idsOf('Army');
  const phantoms = rowsOf('HeroSkin').map(({ id, mod }) => ({ id: String(id), isTroop: /^13:/.test(String(mod)) }));
  const masks = phantoms.filter(({ isTroop }) => !isTroop).map(({ id }) => id);
  const uniforms = phantoms.filter(({ isTroop }) => isTroop).map(({ id }) => id);
  return [
    ...[...new Set([...heroes, ...masks, RUNNER])].map((id) => unit('hero', id, heroRole(Number(id)))),
    // Troops are drawn in the colours of both sides. Heroes and monsters have colours of their own.
    ...MONSTERS.map((id) => unit('hero', id, beastRole(Number(id)))),
    ...[...troops, ...uniforms, ...Object.keys(TOWNSFOLK)].flatMap((id) => [
      unit('army', id, troopRole(id, SIDES.blue)),
      unit('enemy', id, troopRole(id, SIDES.red)),
    ]),
    ...idsOf('Horse').map((id) => unit('horse', id, beastRole(Number(id)))),
    ...[...effects].map((name) => atlas(`res/atlas/effect/${name}`, 'effects/effects.ts', 'buildEffect', name)),
    ...skeletonNames().map((name) => skeleton(name)),
    ...[...new Set([...heroes, ...PRESENTERS])].map((id) => skeleton(`hero/${id}`, heroRole(Number(id)))),
    ...troops.map((id) => skeleton(`hero/${id}`, troopRole(id, SIDES.blue))),
    ...MONSTERS.map((id) => skeleton(`hero/${id}`, beastRole(Number(id)))),
    ...idsOf('Horse').map((id) => skeleton(`horse/${id}`, beastRole(Number(id)))),
    { files: ['res/bg/LoginBG/logo.png'], source: 'art/login.ts', name: 'buildLogo', args: [gameName()] },
  ];
}

import type { Work } from '../kept/keptDrawings';
import { beastRole, heroRole, MONSTERS, type Role, TOWNSFOLK, troopRole } from '../figures/cast';
import { shade, SIDES } from '../draw/ink';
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

/** Clothes of heroes, by side. Their colours are stronger than those of the troops, so that heroes stand out. */
const HERO_CLOTHES = { blue: '#2f66c4', red: '#cb342b' };

const idsOf = (table: string) => rowsOf(table).map(({ id }) => String(id));

/** Names of all effect drawings. Effects with directions have one drawing for each of five; the others are mirrored. */
function allEffectNames(): string[] {
  const names = new Set(effectNames());
  for (const { name, etype } of rowsOf('Effect')) {
    if (Number(etype) !== EIGHT_DIRECTIONS) names.add(String(name));
    else for (let direction = 0; direction < 5; direction++) names.add(`${name}_${direction}`);
  }
  return [...names];
}

/** Whether a skin, a row of the table HeroSkin, belongs to a troop type. `mod` begins with the kind of thing: "13:…". */
const isTroopSkin = ({ mod }: Record<string, unknown>) => /^13:/.test(String(mod));

/** Heroes without the monsters, which are rows of the same table. */
const heroIds = () => idsOf('Hero').filter((id) => !MONSTERS.includes(id));

/**
 * A hero in the colour of his side. Hat, hair and weapon keep the colours of his portrait, by which players know him.
 */
function heroOfSide(id: string, clothes: string): Role {
  const { kind, dress } = heroRole(Number(id));
  return { kind, dress: { ...dress, team: clothes, cape: dress.cape && shade(clothes, 0.85) } };
}

/** Frame animations of heroes, troops and beasts, for battles and maps. */
function unitAtlases(): Work[] {
  const unitAtlas = (folder: string, id: string, role: Role, { sizeOf = folder } = {}): Work => {
    const path = `res/atlas/${folder}/${id}/figure`;
    return {
      files: [`${path}.atlas`, `${path}.webp`],
      source: 'art/units.ts',
      name: 'drawRole',
      args: [path, role, sizeOf],
    };
  };
  const skins = rowsOf('HeroSkin');
  const heroSkins = skins.filter((skin) => !isTroopSkin(skin)).map(({ id }) => String(id));
  const troopSkins = skins.filter(isTroopSkin).map(({ id }) => String(id));
  return [
    // Heroes and troops are drawn in the colours of both sides. Monsters look alike on both.
    ...[...new Set([...heroIds(), ...heroSkins, RUNNER])].flatMap((id) => [
      unitAtlas('hero', id, heroOfSide(id, HERO_CLOTHES.blue)),
      unitAtlas('enemy', id, heroOfSide(id, HERO_CLOTHES.red), { sizeOf: 'hero' }),
    ]),
    ...MONSTERS.flatMap((id) => [
      unitAtlas('hero', id, beastRole(Number(id))),
      unitAtlas('enemy', id, beastRole(Number(id)), { sizeOf: 'hero' }),
    ]),
    ...[...idsOf('Army'), ...troopSkins, ...Object.keys(TOWNSFOLK)].flatMap((id) => [
      unitAtlas('army', id, troopRole(id, SIDES.blue)),
      unitAtlas('enemy', id, troopRole(id, SIDES.red), { sizeOf: 'army' }),
    ]),
    ...idsOf('Horse').map((id) => unitAtlas('horse', id, beastRole(Number(id)))),
  ];
}

/** Skeletons (animations of jointed figures) of all persons and beasts that windows show. */
function skeletons(): Work[] {
  const skeleton = (name: string, role: Role | null = null): Work => ({
    files: [`res/spine/${name}.sk`, `res/spine/${name}.webp`],
    source: 'art/skeletons.ts',
    name: 'buildSkeleton',
    // The model "win" shows a translated text, so a change of its translation must draw it again.
    args: [name, role, ...(name === 'win' ? [victory()] : [])],
  });
  return [
    ...skeletonNames().map((name) => skeleton(name)),
    ...[...new Set([...heroIds(), ...PRESENTERS])].map((id) => skeleton(`hero/${id}`, heroRole(Number(id)))),
    ...idsOf('Army').map((id) => skeleton(`hero/${id}`, troopRole(id, SIDES.blue))),
    ...MONSTERS.map((id) => skeleton(`hero/${id}`, beastRole(Number(id)))),
    ...idsOf('Horse').map((id) => skeleton(`horse/${id}`, beastRole(Number(id)))),
  ];
}

/** All animations, and the logo of the login screen. */
export function artWorks(): Work[] {
  const effects = allEffectNames().map((name): Work => {
    const path = `res/atlas/effect/${name}`;
    return {
      files: [`${path}.atlas`, `${path}.webp`],
      source: 'effects/effects.ts',
      name: 'buildEffect',
      args: [path, name],
    };
  });
  const animations = [...unitAtlases(), ...effects, ...skeletons()];
  // Animations also use code of other folders. Its hash is an argument, so that a change there draws them again.
  const code = hashFolders(
    ['figures', 'people', 'items', 'relief', 'atlas.ts', 'art/FrameSheet.ts'].map((name) => `tools/content/${name}`),
  );
  return [
    ...animations.map((work) => ({ ...work, args: [...work.args, code] })),
    { files: ['res/bg/LoginBG/logo.webp'], source: 'art/login.ts', name: 'buildLogo', args: [gameName()] },
  ];
}

import { moneyPictures, namedPictures, SKILLS, tablePictures } from './tablePictures';
import { GameDataConfig } from '../../../src/core/GameDataConfig';
import { seeded } from '../../../src/core/seeded';
import { Setting } from '../../../src/core/settings';
import { rowsOf } from '../tables';
import type { Drawing } from '../atlas';
import { emblem } from '../emblems';
import { QUALITY } from '../palette';
import { type Choice, chooseEmblem } from './emblemChoice';
import { cardFrame, cardGround } from './heroCards';
import { beastWords, drawItem, itemWords } from '../items/icons';
import { isMonster, MONSTERS } from '../figures/cast';
import { warGodOf } from '../people/looks';
import { figureOf, headOf, roundHeadOf } from '../people/portraits';
import { tone } from '../draw/colors';
import { beastPicture, monsterHead, troopHead, troopPicture } from '../people/troops';
import { DRAWING_HEIGHT } from '../relief/relief';
import { drawPlace, placeOf } from '../places/drawPlace';
import { drawFortress } from '../buildings/fortress';
import { citySize, drawCityPicture, drawHomeBuilding, drawSite, kindOf } from '../buildings/look';
import { cityLooks, cityView } from './cityView';
import { achievementRibbon, singlePictures } from './singlePictures';

const namesByTable = new Map<string, Map<string, string>>();

/** The name of a row, or an empty text. */
function nameIn(table: string | undefined, id: string): string {
  if (!table) return '';
  if (!namesByTable.has(table))
    namesByTable.set(table, new Map(rowsOf(table).map((row) => [String(row.id), String(row.name ?? '')])));
  return namesByTable.get(table)!.get(id) ?? '';
}

/** Tables with the names of the things that the pictures of a folder show. */
const TABLES: Record<string, string> = {
  'Icon/Item': 'Item',
  'Icon/Main': 'Item',
  'Icon/Skill': 'Skill',
  'Icon/Tech': 'TechTree',
  'Icon/Temple': 'TempleWeapon',
  'Icon/MusicScore': 'MusicScore',
  'Icon/Tactical': 'Method',
  'Icon/CampTalent': 'Buff',
};

/** An emblem in metal, with a dark edge below that makes it visible on every background. */
function metalEmblem({ emblem: name, tone }: Choice, size: number, x: number, y: number): string {
  return `<g transform="translate(${x} ${y}) scale(${size / 512})"><g opacity=".5" transform="translate(0 14)">${emblem(name, '#05070b', 'a')}</g>${emblem(name, tone, 'b')}</g>`;
}

/** An emblem alone, as a square icon. */
const icon = (choice: Choice, size = 128): Drawing => ({
  name: '',
  width: size,
  height: size,
  body: metalEmblem(choice, size * 0.92, size * 0.04, size * 0.02),
  relief: { scale: size / DRAWING_HEIGHT },
});

/** An emblem on a dark disc with a golden edge. */
function medallion(choice: Choice, size = 128): Drawing {
  const r = size / 2;
  return {
    name: '',
    width: size,
    height: size,
    body: `<defs><linearGradient id="m" x2="0" y2="1"><stop offset="0" stop-color="#394865"/><stop offset="1" stop-color="#151d2b"/></linearGradient></defs><circle cx="${r}" cy="${r}" r="${r - 4}" fill="url(#m)" stroke="#dcb264" stroke-width="4"/>${metalEmblem(choice, size * 0.66, size * 0.17, size * 0.15)}`,
  };
}

/** The strip below the picture of a hero or soldier, with a light in the colour of the quality. Cards stretch it. */
function nameStrip(quality: number): Drawing {
  const tint = QUALITY[Math.min(Math.max(quality, 1), 7)];
  const [width, height] = [75, 100];
  return {
    name: '',
    width,
    height,
    body: `<defs><radialGradient id="q" cx=".5" cy=".42" r=".75"><stop offset="0" stop-color="${tint}" stop-opacity=".8"/><stop offset=".6" stop-color="${tint}" stop-opacity=".22"/><stop offset="1" stop-color="#121822" stop-opacity=".2"/></radialGradient></defs><rect width="${width}" height="${height}" rx="4" fill="#141a24"/><rect width="${width}" height="${height}" rx="4" fill="url(#q)"/>`,
  };
}

/** A frame that players choose for their portraits, with a jewel at each corner. Its id decides the colour. */
function portraitFrame(id: number): Drawing {
  const tint = QUALITY[(id % 6) + 2] ?? QUALITY[6];
  return {
    name: '',
    width: 128,
    height: 128,
    body:
      `<rect x="5" y="5" width="118" height="118" rx="16" fill="none" stroke="#0b0f15" stroke-width="10"/><rect x="5" y="5" width="118" height="118" rx="16" fill="none" stroke="${tint}" stroke-width="6"/><rect x="10" y="10" width="108" height="108" rx="12" fill="none" stroke="#ffe7b0" stroke-width="1.5"/>` +
      [
        [12, 12],
        [116, 12],
        [12, 116],
        [116, 116],
      ]
        .map(
          ([x, y]) => `<path d="M${x} ${y - 9} l9 9 -9 9 -9 -9z" fill="#f3d48c" stroke="#5c3d12" stroke-width="1.5"/>`,
        )
        .join(''),
  };
}

/** Background of a tooltip's title, in the colour of the grade. */
function gradeHead(grade: number): Drawing {
  const tint = QUALITY[Math.min(Math.max(grade, 1), 6)];
  return {
    name: '',
    width: 240,
    height: 90,
    body: `<defs><linearGradient id="h" x2="0" y2="1"><stop offset="0" stop-color="${tint}" stop-opacity=".5"/><stop offset="1" stop-color="${tint}" stop-opacity="0"/></linearGradient></defs><rect width="240" height="90" fill="url(#h)"/><rect width="240" height="2" fill="${tint}" opacity=".8"/>`,
  };
}

/** The disc behind the icon of an achievement. */
const achievementDisc = (): Drawing => ({
  name: '',
  width: 120,
  height: 100,
  body: `<g transform="translate(10 0)">${medallion({ emblem: 'plain-circle', tone: '#1d2738' }, 100).body}</g>`,
});

const cityGrades = () => [...new Set(rowsOf('City').map(({ cityType }) => Number(cityType)))];

/** Colours of banners whose number the setting does not contain. */
const BANNERS = ['#b8422e', '#4677b0', '#4f9f7c', '#8a5cb0', '#c98f3a', '#5f6b80', '#2f3a4d', '#a8436b'];

/** The flags that legions can choose, each as number and colour. */
const legionFlags = () =>
  String(rowsOf('GameConfig').find(({ id }) => id === Setting.LEGION_FLAGS)?.data)
    .split(',')
    .map((entry) => entry.split(':'));
const flagColour = (id: number) => legionFlags().find(([flag]) => Number(flag) === id)?.[1];

/** The flag of a legion: a cloth with folds that hangs from a pole. */
function banner(number: number): Drawing {
  const tint = flagColour(number) ?? BANNERS[Math.max(number - 1, 0) % BANNERS.length];
  return {
    name: '',
    width: 128,
    height: 160,
    body:
      `<defs><linearGradient id="n" x2="1"><stop offset="0" stop-color="#fff" stop-opacity=".18"/><stop offset=".4" stop-color="#000" stop-opacity=".16"/><stop offset="1" stop-color="#000" stop-opacity=".3"/></linearGradient></defs>` +
      [tint, 'url(#n)']
        .map((fill) => `<path d="M12 14 H116 V116 L64 152 L12 116Z" fill="${fill}" stroke="#e3bb6a" stroke-width="4"/>`)
        .join('') +
      '<rect x="4" y="6" width="120" height="10" rx="5" fill="#c98f3a" stroke="#5c3d12" stroke-width="2"/>',
  };
}

/**
 * A building by its file name. "model_3" is building 3 in lists, "black_3_2" is the same building on the map at level
 * 2, and "black_0_0" is a building site.
 */
function buildingPicture(file: string, skin: number): Drawing {
  const [, id = '0', look = '2'] = file.split('_');
  return drawHomeBuilding(kindOf(id), Number(look), skin);
}

/** The home building that is drawn for each gathering site of the field maps. */
const GOODS: Record<string, Parameters<typeof drawHomeBuilding>[0]> = {
  farm: 'farm',
  forest: 'lumber camp',
  quarry: 'quarry',
  'iron mine': 'iron mine',
  'silver mine': 'silver works',
};

/** Roofs are darker than the colour of a side, which is made for texts on a dark ground. */
const ROOF_SHADE = 0.9;

/**
 * A site of the field maps by its file name. "gold-mine_own" is a site under the banner of its owner, "farm-3" a rich
 * farm, and "birth_2" the second start area. "birth_2_5aa9e6" is the same castle with roofs in the colour of the side that
 * holds it.
 */
function sitePicture(file: string): Drawing {
  const [name, owner, sideColor] = file.split('_');
  const [, goods, look = '1'] = /^(.+?)(?:-(\d))?$/.exec(name)!;
  const building = GOODS[goods.replaceAll('-', ' ')];
  if (building) return drawHomeBuilding(building, Number(look), 1);
  if (name === 'birth') {
    const area = Number(owner);
    const banner = sideColor && tone(`#${sideColor}`, ROOF_SHADE);
    return { ...drawFortress(area % 2 ? 'own' : 'neutral', (area % 3) + 1, banner), density: 1.5 };
  }
  return drawSite(name.replaceAll('-', ' '), owner);
}

/** Pictures of the ground for the window of a map cell: two colours and an emblem. */
const GROUNDS: Record<string, [from: string, to: string, emblem: string]> = {
  grass: ['#a9b96a', '#7f9a4c', 'high-grass'],
  wood: ['#7f9a52', '#46683a', 'pine-tree'],
  sand: ['#e6d3a0', '#c9ad72', 'island'],
  hill: ['#b5ab74', '#8a8050', 'peaks'],
  rock: ['#a59c8c', '#6f675a', 'stone-pile'],
  water: ['#8ec3d6', '#4d8ba8', 'waves'],
};

/** The soft shadow of a cloud, which drifts over the field map. */
function cloudShadow(number: number): Drawing {
  const random = seeded(number * 77);
  const width = 760 + 40 * number;
  const height = 310;
  const blur = 9;
  const puffCount = 9;
  const puffs = Array.from({ length: puffCount }, (_, i) => {
    // From -1 at the left end of the cloud to 1 at the right one.
    const across = (i / (puffCount - 1)) * 2 - 1;
    // The cloud is widest in the middle.
    const radius = 46 + 56 * (1 - across * across) * (0.7 + 0.3 * random());
    const x = width / 2 + across * (width / 2 - 60 - 3 * blur);
    const y = height / 2 + (random() - 0.5) * 60;
    return `<ellipse cx="${x}" cy="${y}" rx="${radius * 1.3}" ry="${radius}"/>`;
  });
  return {
    name: '',
    width,
    height,
    body: `<defs><filter id="c" x="-10%" y="-10%" width="120%" height="120%"><feGaussianBlur stdDeviation="${blur}"/></filter></defs><g fill="#20364a" opacity=".15" filter="url(#c)">${puffs.join('')}</g>`,
  };
}

/** Marks the area in which a treasure may be. */
const treasureArea = (): Drawing => ({
  name: '',
  width: 400,
  height: 300,
  body: '<defs><radialGradient id="t"><stop offset="0" stop-color="#ffd35c" stop-opacity=".1"/><stop offset=".8" stop-color="#ffd35c" stop-opacity=".22"/><stop offset="1" stop-color="#ffd35c" stop-opacity=".4"/></radialGradient></defs><rect x="3" y="3" width="394" height="294" rx="18" fill="url(#t)" stroke="#ffd35c" stroke-opacity=".8" stroke-width="4"/>',
});

/** A tile of the field map with an emblem of its ground, such as a tree. */
function groundPicture(name: string): Drawing {
  const [from, to, sign] = GROUNDS[name] ?? GROUNDS.grass;
  return {
    name: '',
    width: 128,
    height: 128,
    body: `<defs><linearGradient id="g" x2="0" y2="1"><stop offset="0" stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient></defs><path d="M64 22 126 64 64 106 2 64Z" fill="url(#g)" stroke="#2b2a1d" stroke-width="2"/><g transform="translate(36 26) scale(.11)" opacity=".85">${emblem(sign, '#2f3a22', 's')}</g>`,
  };
}

/** A city of the world map by its file name: "3_2_own" has walls of the third colour, the grade 2, and an own banner. */
function cityPicture(file: string): Drawing {
  const [stone, grade, look = 'enemy'] = file.replace(/^res_/, '').split('_');
  return drawCityPicture(Number(stone) || 1, citySize(grade), look);
}

/** Scales a drawing down to a square picture, with its middle in the middle. */
const fitIntoSquare = ({ width, height, body }: Drawing, size = 128): Drawing => {
  const scale = size / Math.max(width, height);
  const [x, y] = [width, height].map((side) => (size - side * scale) / 2);
  return {
    name: '',
    width: size,
    height: size,
    body: `<g transform="translate(${x} ${y}) scale(${scale})">${body}</g>`,
  };
};

/** The words with which `drawItem` draws a picture of these folders. Undefined if the picture shows no item. */
function wordsOfItemPicture(folder: string, file: string): string | undefined {
  if (/^Icon\/(Item|Main|Prop|Function)$/.test(folder)) return itemWords(file, nameIn('Item', file));
  // Ids of these folders are no ids of items, so their words are set with the name of the folder.
  if (/^Icon\/(Equip|Temple|MusicScore|Activity)$/.test(folder))
    return itemWords(`${folder.slice('Icon/'.length)}/${file}`);
  return undefined;
}

/** The drawing of an item, or null if there is none. The same folders also contain icons of game features. */
function itemPicture(folder: string, file: string): Drawing | null {
  // An item that changes the look of the city shows the great hall in this look.
  if (folder === 'Icon/Item' && cityLooks.includes(file))
    return fitIntoSquare(drawHomeBuilding('great hall', 3, cityLooks.indexOf(file) + 1));
  const words = wordsOfItemPicture(folder, file);
  return words ? drawItem(words) : null;
}

/** A picture by its path: "res/Pic/Hero/half_1001.png" is `half_1001` in the folder `Pic/Hero`. */
interface Picture {
  folder: string;
  file: string;
  /** The first number in the name of the file, or 0. */
  number: number;
}

/** The rest of a file name after `prefix`, or null if the name begins differently. */
const withoutPrefix = (file: string, prefix: string) => (file.startsWith(prefix) ? file.slice(prefix.length) : null);

/** "god_1001" shows a hero as the god of war, "circle_1001" his face in a round frame, and "1001" the face alone. */
function heroIcon({ file, number }: Picture): Drawing {
  if (file.startsWith('god_')) return headOf(number, 256, warGodOf(number));
  if (isMonster(number)) return monsterHead(number);
  const round = withoutPrefix(file, 'circle_');
  return round ? roundHeadOf(Number(round)) : headOf(Number(file));
}

/** The picture of a legion's skill: the item that its emblem names, or else the emblem itself. */
function legionSkill(folder: string, file: string): Drawing {
  const { emblem: name } = chooseEmblem(folder, file);
  const words = itemWords(name);
  return words ? drawItem(words) : icon({ emblem: name, tone: 'gold' });
}

/** A castle on the map of legion cities: "city_3_1102" has the grade 3, and roofs in the colour of the flag 1102. */
function legionCastle(file: string): Drawing {
  const [grade, flag] = file.split('_').slice(1);
  return drawCityPicture(1, citySize(grade), 'own', flagColour(Number(flag)));
}

/** Castles, flags, signs on flags ("sign_3"), achievements ("achievement_3") and skills ("skill_3") of legions. */
function legionIcon({ folder, file, number }: Picture): Drawing {
  if (/^(map)?flag_/.test(file)) return banner(number);
  if (file.startsWith('city_')) return legionCastle(file);
  const flagSign = withoutPrefix(file, 'sign_');
  if (flagSign) return icon({ ...chooseEmblem('Icon/LegionSign', flagSign), tone: 'white' });
  const achievement = withoutPrefix(file, 'achievement_');
  if (achievement) return icon(chooseEmblem('Icon/Task', achievement));
  return legionSkill(folder, file.replace(/^[a-z]+_/, ''));
}

/** A frame for portraits, or with "title_" the emblem beside its name. */
function headFrame({ folder, file, number }: Picture): Drawing {
  if (!withoutPrefix(file, 'title_')) return portraitFrame(number);
  return icon(chooseEmblem(folder, String(number), nameIn('HeadFrame', String(number))));
}

/** "bustbg_4" and "bustbottom_4" are backgrounds. All other files show a hero or soldiers. */
function largeFigure({ folder, file, number }: Picture): Drawing {
  if (/bg_/.test(file)) return cardGround(number);
  if (/bottom_/.test(file)) return nameStrip(number);
  return folder === 'Pic/Hero' ? figureOf(number) : troopPicture(String(number));
}

/** The picture of a gift pack: the item that belongs to its name, or else soldiers. */
function giftPicture({ file }: Picture): Drawing {
  const words = itemWords(file);
  return words ? drawItem(words, 360) : troopPicture(file);
}

/** A frame behind achievements: "bg_achieve1" is the ribbon of the text, others are the disc of the icon. */
function achievementFrame({ file }: Picture): Drawing | null {
  if (!file.startsWith('bg_achieve')) return null;
  return file === 'bg_achieve1' ? achievementRibbon() : achievementDisc();
}

/** Folders whose pictures all follow one rule. */
const FOLDER_RULES: Record<string, ((picture: Picture) => Drawing | null) | undefined> = {
  'Icon/Hero': heroIcon,
  'Icon/Army': ({ file }) => troopHead(file),
  'Icon/Horse': ({ number }) => drawItem(beastWords(number)),
  'Icon/Legion': legionIcon,
  'Icon/HeadFrame': headFrame,
  'Icon/Skill': ({ folder, file }) =>
    icon(chooseEmblem(folder, file, SKILLS.map((table) => nameIn(table, file)).find(Boolean))),
  'Icon/Task': ({ folder, file }) => icon(chooseEmblem(folder, file.replace(/^(daily|achievement)_/, ''))),
  'Icon/City': ({ file }) => cityPicture(file),
  // An item that gives the home city another look, or a building.
  'Icon/Build': ({ file }) =>
    cityLooks.includes(file)
      ? cityView(cityLooks.indexOf(file) + 1)
      : { ...drawHomeBuilding(kindOf(file), 3, 1), density: 0.75 },
  'Pic/Build': ({ file }) => ({
    ...drawHomeBuilding('great hall', 3, cityLooks.indexOf(withoutPrefix(file, 'skin_')!) + 1),
    density: 0.75,
  }),
  'Pic/Hero': largeFigure,
  'Pic/Army': largeFigure,
  'Pic/Inn': ({ file, number }) => (withoutPrefix(file, 'frame_') ? cardFrame(number) : cardGround(number)),
  'Pic/FunctionMission': ({ number }) => figureOf(number),
  'Pic/Horse': ({ number }) => beastPicture(number),
  'Pic/Temple': ({ number }) => drawItem(itemWords(`Temple/${number}`) ?? 'orb blue'),
  'Pic/Pantheon': ({ number }) => drawItem(itemWords(`Pantheon/${number}`) ?? 'temple', 160),
  'Pic/TriggerGift': giftPicture,
  'Pic/Window': ({ number }) => gradeHead(number),
  'bg/resouMap/space': ({ file, number }) => (file.startsWith('cloud') ? cloudShadow(number) : groundPicture(file)),
  'bg/resouMap/ui': ({ file, number }) =>
    file === 'img_treasure_shadow' ? treasureArea() : drawItem(beastWords(number)),
  'bg/resouMap/element': ({ file }) => sitePicture(file),
  Img: achievementFrame,
};

/** The rule for a folder. Each look of the home city has a folder of its own, such as "bg/Build/skin_2". */
function ruleFor(folder: string): ((picture: Picture) => Drawing | null) | undefined {
  const [, skin] = /^bg\/Build\/skin_(\d+)$/.exec(folder) ?? [];
  if (!skin) return FOLDER_RULES[folder];
  return ({ file }) =>
    file === 'uplevel' ? icon({ emblem: 'upgrade', tone: 'green' }) : buildingPicture(file, Number(skin));
}

/** Draws a place as the background `file` of the folder `inside` in res/bg. */
function background(inside: string, file: string): Drawing {
  // A background is darkened where text is shown on it.
  const hasText = !(inside === 'ActivityBg' && /^(open|rise)_/.test(file));
  const shade = hasText ? '<rect width="1334" height="750" fill="#10141c" opacity=".5"/>' : '';
  return { name: '', width: 1334, height: 750, body: drawPlace(placeOf(`${inside}/${file}`)) + shade };
}

/** The drawing for a path such as "res/Icon/Hero/1001.png", or null if there is no rule for it. */
export function drawingFor(path: string): Drawing | null {
  const match = /^res\/(Icon|Pic|bg|Img)\/(?:(.+)\/)?([^/]+)\.(png|jpg|webp)$/.exec(path);
  if (!match) return null;
  const [, area, inside = '', file] = match;
  const folder = inside ? `${area}/${inside}` : area;
  if (path in singlePictures) return singlePictures[path]();
  const item = itemPicture(folder, file);
  if (item) return item;
  const rule = ruleFor(folder);
  if (rule) return rule({ folder, file, number: Number(/\d+/.exec(file)?.[0] ?? 0) });
  // Folders without a rule: backgrounds show places, and icons show emblems.
  if (area === 'bg') return background(inside, file);
  return area === 'Icon' ? icon(chooseEmblem(folder, file, nameIn(TABLES[folder], file))) : null;
}

/** The path of an item's picture. Equipment of all grades shares one picture, and so do materials. */
function pictureOfRow({ id, type, icon }: Record<string, unknown>): string {
  if (type === GameDataConfig.ITEM_TYPE_EQUIP) return `res/Icon/Equip/${String(id).slice(-3)}.png`;
  if (type === GameDataConfig.ITEM_TYPE_EQUIP_MATERIAL) return `res/Icon/Equip/${String(id).slice(0, 5)}.png`;
  return String(icon || '').split(',')[0] || `res/Icon/Item/${id}.png`;
}

/** The paths of each rule with the id of each row in place of "*". */
const pathsOfRows = (table: string, ...rules: string[]) =>
  rowsOf(table).flatMap(({ id }) => rules.map((rule) => rule.replace('*', String(id))));
/** The paths of `rule` with each number from `from` to `to` in place of "*". */
const numberedPaths = (from: number, to: number, rule: string) =>
  Array.from({ length: to - from + 1 }, (_, i) => rule.replace('*', String(from + i)));

/**
 * Paths of all pictures that the current tables use. The build draws these in advance, so that a plain file server can
 * deliver them.
 */
export function knownPictures(): string[] {
  const paths = [
    ...pathsOfRows(
      'Hero',
      'res/Icon/Hero/*.png',
      'res/Icon/Hero/circle_*.png',
      'res/Pic/Hero/bust_*.png',
      'res/Pic/Hero/half_*.png',
      'res/Pic/Hero/*_a.png',
      'res/Pic/Hero/*_b.png',
    ),
    ...pathsOfRows('Hero', 'res/Icon/Hero/god_*.png'),
    ...rowsOf('HeroSkin').map(({ id, mod }) => `res/Icon/${/^13:/.test(String(mod)) ? 'Army' : 'Hero'}/${id}.png`),
    ...MONSTERS.map((id) => `res/Icon/Hero/${id}.png`),
    ...pathsOfRows(
      'Army',
      'res/Icon/Army/*.png',
      'res/Pic/Army/bust_*.png',
      'res/Pic/Army/all_*.png',
      'res/Pic/Army/*_b.png',
      'res/Pic/Army/*_c.png',
    ),
    ...pathsOfRows(
      'Horse',
      'res/Icon/Horse/*.png',
      'res/Icon/Horse/bt_*.png',
      'res/Icon/Horse/btd_*.png',
      'res/Pic/Horse/*.png',
    ),
    ...rowsOf('Item').map(pictureOfRow),
    // Item 30285, the Holy Grail, is never in a player's bag, but the list of the King War shows who carries it.
    'res/Icon/Item/30285.png',
    ...pathsOfRows('Building', 'res/Icon/Build/*.png'),
    ...cityLooks.flatMap((id) => [`res/Icon/Build/${id}.png`, `res/Pic/Build/skin_${id}.png`]),
    ...pathsOfRows('TempleWeapon', 'res/Icon/Temple/*.png', 'res/Pic/Temple/*_a.png').filter((path) =>
      /00(_a)?\.png$/.test(path),
    ),
    ...numberedPaths(713001, 713006, 'res/Icon/MusicScore/*.png'),
    ...numberedPaths(1, 5, 'res/Icon/Job/*.png'),
    ...numberedPaths(1, 8, 'res/Icon/Legion/flag_*.png'),
    ...legionFlags().flatMap(([id]) => [`res/Icon/Legion/flag_${id}.png`, `res/Icon/Legion/mapflag_${id}.png`]),
    ...legionFlags().flatMap(([flag]) => cityGrades().map((grade) => `res/Icon/Legion/city_${grade}_${flag}.webp`)),
    ...[...numberedPaths(1, 8, '*'), '101', '102'].map((id) => `res/Icon/Legion/sign_${id}.png`),
    ...numberedPaths(1, 7, 'res/Pic/Hero/bustbg_*.png'),
    ...numberedPaths(1, 7, 'res/Pic/Hero/halfbg_*.png'),
    ...numberedPaths(1, 7, 'res/Pic/Hero/bustbottom_*.png'),
    ...numberedPaths(1, 7, 'res/Pic/Inn/frame_*.png'),
    ...numberedPaths(1, 7, 'res/Pic/Inn/halfbg_*.png'),
    ...numberedPaths(1, 7, 'res/Pic/Window/grade_*.png'),
    ...numberedPaths(1, 4, 'res/Icon/Arena/grade_*.png'),
    ...numberedPaths(1, 3, 'res/bg/resouMap/space/cloud*.png'),
    ...numberedPaths(1, 6, 'res/Pic/Pantheon/small_*.png'),
    ...numberedPaths(1, cityLooks.length, 'res/bg/Build/skin_*/uplevel.png'),
    ...rowsOf('FBDrumMap').flatMap(({ id: _id, ...cells }) =>
      Object.values(cells).flatMap((cell) => (cell ? `res/Icon/Treasure/${String(cell).split(':')[0]}.png` : [])),
    ),
    ...tablePictures(),
    ...moneyPictures(),
    ...namedPictures(),
    ...Object.keys(singlePictures),
  ];
  return [...new Set(paths)].filter((path) => isPicturePath(path));
}

const isPicturePath = (path: string) =>
  /^res\/(Icon|Pic|bg|Img)\/[\w./-]+\.(png|jpg|webp)$/.test(path) && !path.includes('..');

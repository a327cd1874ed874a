import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { GameDataConfig } from '../../../src/core/GameDataConfig';
import { Setting } from '../../../src/core/settings';
import { rowsOf } from '../tables';

/** A column of a table whose cells name pictures. */
interface PictureColumn {
  table: string;
  column: string;
  /** The pictures of a cell, with `*` for its text. */
  paths: string[];
}

const COLUMNS: PictureColumn[] = [
  { table: 'ActivityDefine', column: 'icon', paths: ['res/Icon/Main/*.png'] },
  { table: 'ActivityGP', column: 'icon', paths: ['res/Icon/Main/*.png'] },
  { table: 'ActivityNow', column: 'bg', paths: ['res/bg/ActivityBg/*.png'] },
  { table: 'ArmyAddition', column: 'icon', paths: ['res/Icon/CampTalent/*.png', 'res/Icon/Skill/*.png'] },
  { table: 'BattleKillReward', column: 'icon', paths: ['res/Icon/Task/daily_*.png'] },
  { table: 'Button', column: 'icon', paths: ['res/Icon/Main/*.png'] },
  { table: 'CBuff', column: 'id', paths: ['res/Icon/Legion/skill_*.png'] },
  { table: 'CityOfficer', column: 'image', paths: ['res/Icon/Position/*.png'] },
  { table: 'CityOfficerLevel', column: 'image', paths: ['res/Icon/Prestige/*.png'] },
  { table: 'CrossAchieve', column: 'png', paths: ['res/bg/Cross/*.jpg'] },
  { table: 'DiligenceType', column: 'text', paths: ['res/Icon/Main/*.png'] },
  { table: 'Express', column: 'picture', paths: ['res/Icon/Main/*.png'] },
  { table: 'FactionKillReward', column: 'icon', paths: ['res/Icon/Task/daily_*.png'] },
  { table: 'FactionSkill', column: 'icon', paths: ['res/Icon/Legion/skill_*.png'] },
  { table: 'FBHunter', column: 'prop_show', paths: ['res/Icon/Prop/*.png'] },
  { table: 'FunctionLv_A', column: 'icon', paths: ['res/Icon/Main/*.png'] },
  { table: 'FunctionMissionType', column: 'heroid', paths: ['res/Pic/FunctionMission/*.png'] },
  { table: 'HeadFrame', column: 'id', paths: ['res/Icon/HeadFrame/*.png', 'res/Icon/HeadFrame/title_*.png'] },
  { table: 'GiftPackage_1', column: 'icon', paths: ['res/Icon/Activity/gift_*.png'] },
  { table: 'HeroTransfer', column: 'icon', paths: ['res/Icon/HeroTransfer/*.png'] },
  { table: 'HlMapArea', column: 'pic', paths: ['res/bg/resouMap/element/*.png'] },
  { table: 'HlMapDefine', column: 'id', paths: ['res/bg/resouMap/space/*.png'] },
  { table: 'HlMapElement', column: 'pic', paths: ['res/bg/resouMap/element/*.png'] },
  { table: 'HlMapFactionKingArea', column: 'pic', paths: ['res/bg/resouMap/element/*.png'] },
  { table: 'HlMapFactionKingElement', column: 'pic', paths: ['res/bg/resouMap/element/*.png'] },
  { table: 'Method', column: 'icon', paths: ['res/Icon/Tactical/*.png'] },
  { table: 'Mission', column: 'icon', paths: ['res/Icon/Task/daily_*.png'] },
  { table: 'Notice', column: 'icon', paths: ['res/Icon/Notice/*.png'] },
  { table: 'PayFirst', column: 'png', paths: ['res/bg/ActivityBg/*.png'] },
  { table: 'SceneSwitch', column: 'pic', paths: ['res/bg/SceneSwitch/*'] },
  { table: 'TechTree', column: 'id', paths: ['res/Icon/Tech/*.png'] },
  { table: 'TimeDirect_1', column: 'icon', paths: ['res/Icon/Activity/gift_*.png'] },
  { table: 'Vip', column: 'cheapBagpic', paths: ['res/bg/ActivityBg/*.png'] },
  { table: 'WarOrderMission_1', column: 'icon', paths: ['res/Icon/Task/daily_*.png'] },
];

/** Tables of skills. A row without a picture name uses the picture with its id. */
export const SKILLS = ['Skill', 'ArmySkill', 'SkillS'];
const OPENED_BOX = 10;
/** `type_ui` of gift packs whose column `spine` names a picture. For other packs it names the figure of a hero. */
const PACK_WITH_PICTURES = 1;

/** The pictures that the rows of a table name in a column of `COLUMNS`. */
function picturesOfColumn({ table, column, paths }: PictureColumn): string[] {
  const pictures = rowsOf(table).flatMap((row) => {
    // Cells of this column contain more than the name, such as "atk_0_20".
    const name = column === 'prop_show' ? String(row[column]).split('_')[0] : row[column];
    return name ? paths.map((path) => path.replace('*', String(name))) : [];
  });
  // Where players expect a picture, an empty column shows nothing and causes no error.
  if (!pictures.length) throw new Error(`content/tables/${table}.json: the column "${column}" names no picture`);
  return pictures;
}

/** The castles of the king war, in each colour that a side can have there. */
function castlesOfSides(): string[] {
  const settings: number[] = [Setting.KING_WAR_COLOURS, Setting.FOUR_SERVERS_COLOURS];
  const colors = rowsOf('GameConfig')
    .filter(({ id }) => settings.includes(Number(id)))
    .flatMap(({ data }) => [...String(data).matchAll(/#(\w{6})/g)].map(([, color]) => color.toLowerCase()));
  return rowsOf('HlMapFactionKingArea').flatMap(({ pic }) =>
    colors.map((color) => `res/bg/resouMap/element/${pic}_${color}.png`),
  );
}

/** Paths of all pictures that rows of the tables name, apart from those of heroes, troops and items. */
export function tablePictures(): string[] {
  const openedBoxes = rowsOf('HlMapElement').filter(({ type }) => type === OPENED_BOX);
  const packsWithPictures = rowsOf('PayGift').filter(({ type_ui }) => type_ui === PACK_WITH_PICTURES);
  return [
    ...COLUMNS.flatMap(picturesOfColumn),
    ...rowsOf('Achieve').map(({ icon, class: kind }) => `res/Icon/${kind ? 'Task' : 'Legion'}/achievement_${icon}.png`),
    ...SKILLS.flatMap((table) => rowsOf(table).map(({ icon, id }) => `res/Icon/Skill/${icon || id}.png`)),
    ...openedBoxes.map(({ pic }) => `res/bg/resouMap/element/${pic}_1.png`),
    ...castlesOfSides(),
    ...packsWithPictures
      .flatMap(({ spine, banner_icon }) => [spine, banner_icon])
      .map((name) => `res/Pic/TriggerGift/${name}.png`),
    ...rowsOf('ServerChapter').map(({ id }) => `res/bg/ActivityBg/rise_${id}.jpg`),
    // The steps of a military rank, such as 100 to 103, share a picture.
    ...rowsOf('Military').map(({ id }) => `res/Icon/Military/${Math.floor(Number(id) / 100)}.png`),
  ];
}

/** A cost is "kind:item:amount". */
const ITEM_OF_COST = /\d+:(\d+):/;

/**
 * The small pictures of money and tickets that are shown beside an amount: those that screens and the code name, and
 * those that shops take.
 */
export function moneyPictures(): string[] {
  const screens = readdirSync('content/ui', { recursive: true, encoding: 'utf8' }).filter((file) =>
    file.endsWith('.xml'),
  );
  const ids = [
    ...screens.flatMap((file) =>
      [...readFileSync(join('content/ui', file), 'utf8').matchAll(/com_res_(\d+)/g)].map(([, id]) => id),
    ),
    ...Object.entries(GameDataConfig).flatMap(([name, id]) => (name.startsWith('RESOURCE_ID_') ? String(id) : [])),
    ...rowsOf('Shop').flatMap(({ cost }) => ITEM_OF_COST.exec(String(cost))?.[1] ?? []),
  ];
  return [...new Set(ids)].map((id) => `res/Icon/Main/${id}.png`);
}

/** Pictures that only the code names. */
export const namedPictures = (): string[] => readFileSync('content/art/named.txt', 'utf8').split('\n').filter(Boolean);

import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { GameDataConfig } from '../../../src/core/GameDataConfig';
import { rowsOf } from '../tables';

/**
 * Columns that name pictures, and the paths of these pictures with `*` for the name. A column may name several
 * pictures.
 */
const COLUMNS: [table: string, column: string, ...addresses: string[]][] = [
  ['ActivityDefine', 'icon', 'res/Icon/Main/*.png'],
  ['ActivityGP', 'icon', 'res/Icon/Main/*.png'],
  ['ActivityNow', 'bg', 'res/bg/ActivityBg/*.png'],
  ['ArmyAddition', 'icon', 'res/Icon/CampTalent/*.png', 'res/Icon/Skill/*.png'],
  ['BattleKillReward', 'icon', 'res/Icon/Task/daily_*.png'],
  ['Button', 'icon', 'res/Icon/Main/*.png'],
  ['CBuff', 'id', 'res/Icon/Legion/skill_*.png'],
  ['CityOfficer', 'image', 'res/Icon/Position/*.png'],
  ['CityOfficerLevel', 'image', 'res/Icon/Prestige/*.png'],
  ['CrossAchieve', 'png', 'res/bg/Cross/*.jpg'],
  ['Express', 'picture', 'res/Icon/Main/*.png'],
  ['FactionKillReward', 'icon', 'res/Icon/Task/daily_*.png'],
  ['FactionSkill', 'icon', 'res/Icon/Legion/skill_*.png'],
  ['FBHunter', 'prop_show', 'res/Icon/Prop/*.png'],
  ['FunctionLv', 'icon', 'res/Icon/Main/*.png'],
  ['FunctionLv_A', 'icon', 'res/Icon/Main/*.png'],
  ['FunctionMissionType', 'heroid', 'res/Pic/FunctionMission/*.png'],
  ['HeadFrame', 'id', 'res/Icon/HeadFrame/*.png', 'res/Icon/HeadFrame/title_*.png'],
  ['HeroTransfer', 'icon', 'res/Icon/HeroTransfer/*.png'],
  ['HlMapArea', 'pic', 'res/bg/resouMap/element/*.png'],
  ['HlMapElement', 'pic', 'res/bg/resouMap/element/*.png'],
  ['HlMapFactionKingArea', 'pic', 'res/bg/resouMap/element/*.png'],
  ['HlMapFactionKingElement', 'pic', 'res/bg/resouMap/element/*.png'],
  ['Method', 'icon', 'res/Icon/Tactical/*.png'],
  ['Mission', 'icon', 'res/Icon/Task/daily_*.png'],
  ['Notice', 'icon', 'res/Icon/Notice/*.png'],
  ['SceneSwitch', 'pic', 'res/bg/SceneSwitch/*'],
  ['TechTree', 'id', 'res/Icon/Tech/*.png'],
  ['Vip', 'cheapBagpic', 'res/bg/ActivityBg/*.png'],
  ['WarOrderMission_1', 'icon', 'res/Icon/Task/daily_*.png'],
];

/** Tables of skills. A row without a picture name uses the picture with its id. */
export const SKILLS = ['Skill', 'ArmySkill', 'SkillS'];
const OPENED_BOX = 10;
/** `type_ui` of gift packs whose column `spine` names a picture. For other packs it names the figure of a hero. */
const PACK_WITH_PICTURES = 1;

/** Paths of all pictures that rows of the tables name, apart from those of heroes, troops and items. */
export function tablePictures(): string[] {
  return [
    ...COLUMNS.flatMap(([table, column, ...addresses]) =>
      rowsOf(table).flatMap((row) => {
        // Cells of this column contain more than the name, such as "atk_0_20".
        const name = column === 'prop_show' ? String(row[column]).split('_')[0] : row[column];
        return name ? addresses.map((address) => address.replace('*', String(name))) : [];
      }),
    ),
    ...rowsOf('Achieve').map(({ icon, class: kind }) => `res/Icon/${kind ? 'Task' : 'Legion'}/achievement_${icon}.png`),
    ...SKILLS.flatMap((table) => rowsOf(table).map(({ icon, id }) => `res/Icon/Skill/${icon || id}.png`)),
    ...rowsOf('HlMapElement')
      .filter(({ type }) => type === OPENED_BOX)
      .map(({ pic }) => `res/bg/resouMap/element/${pic}_1.png`),
    ...rowsOf('PayGift')
      .filter(({ type_ui }) => type_ui === PACK_WITH_PICTURES)
      .flatMap(({ spine, banner_icon }) => [spine, banner_icon].map((name) => `res/Pic/TriggerGift/${name}.png`)),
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

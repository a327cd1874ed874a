import { GameDataConfig } from '../../core/GameDataConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { SkinKind } from '../../core/SkinKind';

// What a slot shows. A slot is the small square picture of a reward, such as an item or a hero, and its entry names the
// reward: "3:10002:500" has the kind (3 is an item), the id and the count. `slotContent` finds name, picture and
// quality in the tables. The corner of the slot marks souls (items that unlock and improve a hero or troop type) and
// skins.

/** What the corner of a slot shows: pages of the controller "c_tab". */
export enum Corner {
  EMPTY = 0,
  HERO_SOUL = 1,
  TROOP_SOUL = 4,
  SECOND_PICTURE = 5,
  SKIN = 6,
}

// Kinds of entries that only slots can show. Rewards never have these kinds.
export const TECH = 6;
export const PHANTOM_SKIN = 14;
export const CITY_WAR_SKILL = 15;
export const ADD_SIGN = 16;
/** Id of an entry `ADD_SIGN` for a slot in which the player must choose something. The slot has no picture. */
const TO_CHOOSE = 111;

// Values of `funid` of the items with the type `ITEM_TYPE_ARMY_FRAGMENT`. Only some of them are souls.
const SOUL = 1;
const WITH_SECOND_PICTURE = 2;

// Types of items.
const TALENT_STONE = 14;
const SKIN_ITEM = 22;
const SKIN_STYLE = 'btd';
/** Id of the item that is shown in place of an item without a table row. */
const UNKNOWN_ITEM = 10001;

type ItemRow = RowOf<typeof TemplateReader.ITEM>;

/** What a slot shows for a reward entry. */
interface SlotContent {
  name: string;
  quality: number;
  picture: string;
  corner: Corner;
  /** Quality that the corner mark for souls and skins shows; 0 for no mark. */
  markQuality: number;
  /** Url of a small second picture in the corner. */
  secondPicture: string;
  country: number;
}

/** Pictures for the qualities 1 to 7. Quality 0 has none. */
export const slotPictures = (folder: string): string[] => [
  '',
  ...[1, 2, 3, 4, 5, 6, 7].map((quality) => `ui://Common/${folder}_${quality}`),
];

const emptySlot = (): SlotContent => ({
  name: '',
  quality: 0,
  picture: '',
  corner: Corner.EMPTY,
  markQuality: 0,
  secondPicture: '',
  country: 0,
});

/** What a slot shows for the entry `id` of this kind. */
export function slotContent(kind: number, id: number | string): SlotContent {
  switch (kind) {
    case GameDataConfig.COST_TYPE_ITEM:
      return itemContent(id);
    case GameDataConfig.COST_TYPE_HERO:
    case GameDataConfig.COST_TYPE_HERO_STAR:
      return unitContent(TemplateReader.getTemplateById(TemplateReader.HERO, id), ResConfig.getHeroHeadUrl(id));
    case GameDataConfig.COST_TYPE_ARMY:
      return unitContent(TemplateReader.getTemplateById(TemplateReader.ARMY, id), ResConfig.getArmyHeadUrl(id));
    case ADD_SIGN:
      return { ...emptySlot(), picture: Number(id) === TO_CHOOSE ? '' : 'ui://Common/add_sign' };
    case TECH: {
      const tech = TemplateReader.getTemplateById(TemplateReader.TECH_TREE, id);
      return { ...emptySlot(), name: tech?.name ?? '', picture: ResConfig.getTechTreeIconUrl(id) };
    }
    case CITY_WAR_SKILL:
      return cityWarSkillContent(id);
    case PHANTOM_SKIN:
      return skinContent(id);
    default:
      return otherContent(kind, id);
  }
}

function skinContent(id: number | string): SlotContent {
  const skin = TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, id);
  if (!skin) return emptySlot();
  const { name, quality: markQuality } = skin;
  return { ...emptySlot(), name, picture: lookPicture(skin), corner: Corner.SKIN, markQuality };
}

function unitContent(unit: { name: string; country: number } | undefined, picture: string): SlotContent {
  return { ...emptySlot(), picture, name: unit?.name ?? '', country: unit?.country ?? 0 };
}

/** A legion skill that works in city wars. `effectId` is the effect that the skill has at one of its levels. */
function cityWarSkillContent(effectId: number | string): SlotContent {
  const levels = TemplateReader.getTemplateArray(TemplateReader.FACTION_SKILL_LV);
  const level = levels.find((row) => row.CBuff === Number(effectId));
  // The id of a level is 100 times the id of its skill, plus the level.
  const skill = level
    ? TemplateReader.getTemplateById(TemplateReader.FACTION_SKILL, Math.floor(level.id / 100))
    : undefined;
  return {
    ...emptySlot(),
    name: TemplateReader.getTemplateById(TemplateReader.CBUFF, effectId)?.name ?? '',
    picture: ResConfig.getLegionSkillIcon(String(skill?.icon || effectId)),
  };
}

/** Returns the name and the picture of a beast, a treasure of the temple, or a skill. */
function otherContent(kind: number, id: number | string): SlotContent {
  const content = emptySlot();
  const table = TemplateReader.getTemplateByRewardType(kind);
  const row = table ? TemplateReader.getTemplateById(table, id) : undefined;
  content.name = String(row?.name ?? '');
  if (kind === GameDataConfig.COST_TYPE_HORSE) content.picture = ResConfig.getHourseHeadUrl(id);
  else if (kind === GameDataConfig.COST_TYPE_TREASURE) content.picture = ResConfig.getIconTempleWeaponUrl(id);
  else if (table) content.picture = ResConfig.getHeroSkillUrl(String(row?.icon || id));
  return content;
}

function itemContent(id: number | string): SlotContent {
  const row = itemRow(id) ?? itemRow(UNKNOWN_ITEM);
  if (!row) return { ...emptySlot(), picture: ResConfig.getUItemIconUrl(UNKNOWN_ITEM) };
  const [icon, secondPicture = ''] = (row.icon ?? '').split(',');
  const picture = icon || ResConfig.getUItemIconUrl(row.id);
  const content = { ...emptySlot(), name: row.name, quality: row.quality || 0, picture };
  if (row.type !== SKIN_ITEM) return { ...content, ...cornerOf(row, secondPicture) };

  // An item that gives a skin shows the picture of the skin in place of its own.
  const skin = TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, row.data);
  const skinOfItem = skin && { markQuality: skin.quality, picture: lookPicture(skin) };
  return { ...content, corner: Corner.SKIN, ...skinOfItem };
}

const itemRow = (id: number | string) => TemplateReader.getTemplateById(TemplateReader.ITEM, id);

/** What an item has in the corner of its slot: the mark of a soul, a second picture, or nothing. */
function cornerOf(row: ItemRow, secondPicture: string): Partial<SlotContent> {
  const { type, funid, quality } = row;
  const isHeroSoul = type === GameDataConfig.ITEM_TYPE_HERO_FRAGMENT;
  const isTroopSoul = type === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT && funid === SOUL;
  if (isHeroSoul)
    return { corner: Corner.HERO_SOUL, markQuality: quality || 0, country: countryOf(TemplateReader.HERO, row) };
  if (isTroopSoul)
    return { corner: Corner.TROOP_SOUL, markQuality: quality || 0, country: countryOf(TemplateReader.ARMY, row) };
  return canHaveSecondPicture(row) ? { corner: Corner.SECOND_PICTURE, secondPicture } : {};
}

/** Country of the hero or troop type to which a soul belongs. The data of a soul begin with the id of this unit. */
function countryOf(unitTable: typeof TemplateReader.HERO | typeof TemplateReader.ARMY, { data }: ItemRow): number {
  const [unitId] = (data ?? '').split(':');
  return TemplateReader.getTemplateById(unitTable, unitId)?.country ?? 0;
}

function canHaveSecondPicture({ type, funid }: { type: number; funid: number }): boolean {
  return (
    type === GameDataConfig.ITEM_TYPE_USE ||
    type === TALENT_STONE ||
    type === GameDataConfig.ITEM_TYPE_GSTONE ||
    (type === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT && funid === WITH_SECOND_PICTURE)
  );
}

/** Picture of the phantom skin `id`. Its `mod` is "kind:owner", where the owner is a hero, a troop type or a mount. */
function lookPicture({ id, mod }: { id: number; mod: string }): string {
  const [kind, owner] = mod.split(':');
  const isForMount = Number(kind) === SkinKind.MOUNT;
  const isForTroop = Number(kind) === SkinKind.TROOP;
  if (isForMount) return ResConfig.getIconHorseHeadUrl(owner, SKIN_STYLE);
  return isForTroop ? ResConfig.getArmyHeadUrl(id) : ResConfig.getHeroHeadUrl(id);
}

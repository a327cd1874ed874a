import { GameDataConfig } from '../../core/GameDataConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';

/**
 * Small picture in the corner of a slot (pages of the controller "c_tab"): none, a mark for the souls of a hero, for
 * the souls of a troop type, a second picture, or a mark for a skin.
 */
const NO_TAB = 0;
const HERO_PIECE = 1;
const TROOP_PIECE = 4;
const SECOND_PICTURE = 5;
export const SKIN_TAB = 6;

// Kinds of entries that only slots can show. Rewards never have these kinds.
export const TECH = 6;
export const PHANTOM_SKIN = 14;
export const CITY_WAR_SKILL = 15;
export const ADD_SIGN = 16;
/** Id of an entry `ADD_SIGN` for a slot in which the player must choose something. The slot has no picture. */
const TO_CHOOSE = 111;

// Values of `funid` of the items with the type `ITEM_TYPE_ARMY_FRAGMENT`.
const TROOP_SOUL = 1;
const TROOP_ITEM_WITH_SECOND_PICTURE = 2;

// Types of items.
const TALENT_STONE = 14;
const SKIN_ITEM = 22;
const SKIN_STYLE = 'btd';
/** Id of the item that is shown in place of an item without a table row. */
const UNKNOWN_ITEM = 10001;

/** What a slot shows for a reward entry. */
interface SlotContent {
  name: string;
  quality: number;
  picture: string;
  tab: number;
  /** Quality that the corner mark for souls and skins shows; 0 for no mark. */
  piece: number;
  /** Url of a small second picture in the corner. */
  second: string;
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
  tab: NO_TAB,
  piece: 0,
  second: '',
  country: 0,
});

/** What a slot shows for the entry `id` of this kind. */
export function slotContent(kind: number, id: number | string): SlotContent {
  if (kind === GameDataConfig.COST_TYPE_ITEM) return itemContent(id);
  const unitKind = GameDataConfig.formatCostType(kind);
  if (unitKind === GameDataConfig.COST_TYPE_HERO) {
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    return unitContent(hero, ResConfig.getHeroHeadUrl(id));
  }
  if (unitKind === GameDataConfig.COST_TYPE_ARMY) {
    const troop = TemplateReader.getTemplateById(TemplateReader.ARMY, id);
    return unitContent(troop, ResConfig.getArmyHeadUrl(id));
  }
  if (kind === ADD_SIGN) return { ...emptySlot(), picture: Number(id) === TO_CHOOSE ? '' : 'ui://Common/add_sign' };
  if (kind === TECH) {
    const tech = TemplateReader.getTemplateById(TemplateReader.TECH_TREE, id);
    return { ...emptySlot(), name: tech?.name ?? '', picture: ResConfig.getTechTreeIconUrl(id) };
  }
  if (kind === CITY_WAR_SKILL) return cityWarSkillContent(id);
  const skin = kind === PHANTOM_SKIN ? TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, id) : undefined;
  if (skin) return { ...emptySlot(), name: skin.name, picture: lookPicture(skin), tab: SKIN_TAB, piece: skin.quality };
  return otherContent(kind, id);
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

/** A beast, a treasure of the temple, or a skill. */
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

/** An item with its picture, and with a corner mark for the souls of heroes and troop types, and for skins. */
function itemContent(wantedId: number | string): SlotContent {
  const wantedRow = TemplateReader.getTemplateById(TemplateReader.ITEM, wantedId);
  const id = wantedRow ? wantedId : UNKNOWN_ITEM;
  const row = wantedRow ?? TemplateReader.getTemplateById(TemplateReader.ITEM, id);
  if (!row) return { ...emptySlot(), picture: ResConfig.getUItemIconUrl(id) };
  const quality = row.quality || 0;
  const [icon, secondPicture = ''] = (row.icon ?? '').split(',');
  const content = { ...emptySlot(), name: row.name, quality, picture: icon || ResConfig.getUItemIconUrl(id) };
  return withCornerMark(content, row, secondPicture);
}

/** Adds the mark for a soul or a skin, or the second picture, to what a slot shows for an item. */
function withCornerMark(
  content: SlotContent,
  row: RowOf<typeof TemplateReader.ITEM>,
  secondPicture: string,
): SlotContent {
  const { type } = row;
  const { quality } = content;
  // The data of a soul begin with its hero or troop type.
  const [owner] = (row.data ?? '').split(':');
  if (type === GameDataConfig.ITEM_TYPE_HERO_FRAGMENT) {
    const country = TemplateReader.getTemplateById(TemplateReader.HERO, owner)?.country ?? 0;
    return { ...content, tab: HERO_PIECE, piece: quality, country };
  }
  if (type === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT && row.funid === TROOP_SOUL) {
    const country = TemplateReader.getTemplateById(TemplateReader.ARMY, owner)?.country ?? 0;
    return { ...content, tab: TROOP_PIECE, piece: quality, country };
  }
  if (type === SKIN_ITEM) {
    const skin = TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, row.data);
    const picture = skin ? lookPicture(skin) : content.picture;
    return { ...content, tab: SKIN_TAB, picture, piece: skin?.quality ?? 0 };
  }
  return canHaveSecondPicture(row) ? { ...content, tab: SECOND_PICTURE, second: secondPicture } : content;
}

function canHaveSecondPicture({ type, funid }: { type: number; funid: number }): boolean {
  return (
    type === GameDataConfig.ITEM_TYPE_USE ||
    type === TALENT_STONE ||
    type === GameDataConfig.ITEM_TYPE_GSTONE ||
    (type === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT && funid === TROOP_ITEM_WITH_SECOND_PICTURE)
  );
}

/** Picture of a phantom skin. Heroes and troop types have one for each skin; mounts have one per mount. */
function lookPicture({ id, mod }: { id: number; mod: string }): string {
  const [kind, owner] = mod.split(':');
  switch (Number(kind)) {
    case GameDataConfig.COST_TYPE_HORSE:
      return ResConfig.getIconHorseHeadUrl(owner, SKIN_STYLE);
    case GameDataConfig.COST_TYPE_ARMY:
      return ResConfig.getArmyHeadUrl(id);
    default:
      return ResConfig.getHeroHeadUrl(id);
  }
}

import { GameDataConfig } from '../../core/GameDataConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';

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

export const slotPictures = (folder: string): string[] => [
  '',
  ...[1, 2, 3, 4, 5, 6, 7].map((quality) => `ui://Common/${folder}_${quality}`),
];

export function slotContent(kind: number, id: number | string): SlotContent {
  const content: SlotContent = { name: '', quality: 0, picture: '', tab: NO_TAB, piece: 0, second: '', country: 0 };
  if (kind === GameDataConfig.COST_TYPE_ITEM) return itemContent(content, id);
  const unitKind = GameDataConfig.formatCostType(kind);
  if (unitKind === GameDataConfig.COST_TYPE_HERO || unitKind === GameDataConfig.COST_TYPE_ARMY) {
    const hero = unitKind === GameDataConfig.COST_TYPE_HERO;
    const row = TemplateReader.getTemplateById(hero ? TemplateReader.HERO : TemplateReader.ARMY, id);
    content.picture = hero ? ResConfig.getHeroHeadUrl(id) : ResConfig.getArmyHeadUrl(id);
    content.name = row?.name ?? '';
    content.country = row?.country ?? 0;
    return content;
  }
  if (kind === ADD_SIGN) return { ...content, picture: Number(id) === TO_CHOOSE ? '' : 'ui://Common/add_sign' };
  if (kind === TECH) {
    const tech = TemplateReader.getTemplateById(TemplateReader.TECH_TREE, id);
    return { ...content, name: tech?.name ?? '', picture: ResConfig.getTechTreeIconUrl(id) };
  }
  if (kind === CITY_WAR_SKILL) {
    const level = TemplateReader.getTemplateArray(TemplateReader.FACTION_SKILL_LV).find(
      (row) => row.CBuff === Number(id),
    );
    const skill = level
      ? TemplateReader.getTemplateById(TemplateReader.FACTION_SKILL, Math.floor(level.id / 100))
      : undefined;
    return {
      ...content,
      name: TemplateReader.getTemplateById(TemplateReader.CBUFF, id)?.name ?? '',
      picture: ResConfig.getLegionSkillIcon(String(skill?.icon || id)),
    };
  }
  const skin = kind === PHANTOM_SKIN ? TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, id) : undefined;
  if (skin)
    return {
      ...content,
      name: skin.name,
      picture: lookPicture(skin),
      tab: SKIN_TAB,
      piece: skin.quality,
    };
  const table = TemplateReader.getTemplateByRewardType(kind);
  const row = table ? TemplateReader.getTemplateById(table, id) : undefined;
  content.name = String(row?.name ?? '');
  if (kind === GameDataConfig.COST_TYPE_HORSE) content.picture = ResConfig.getHourseHeadUrl(id);
  else if (kind === GameDataConfig.COST_TYPE_TREASURE) content.picture = ResConfig.getIconTempleWeaponUrl(id);
  else if (table) content.picture = ResConfig.getHeroSkillUrl(String(row?.icon || id));
  return content;
}

function itemContent(content: SlotContent, wanted: number | string): SlotContent {
  const knownRow = TemplateReader.getTemplateById(TemplateReader.ITEM, wanted);
  const id = knownRow ? wanted : UNKNOWN_ITEM;
  const row = knownRow ?? TemplateReader.getTemplateById(TemplateReader.ITEM, id);
  if (!row) return { ...content, picture: ResConfig.getUItemIconUrl(id) };
  const [icon, second = ''] = (row.icon ?? '').split(',');
  const type = row.type;
  const funid = row.funid;
  const [owner] = (row.data ?? '').split(':');
  content.name = row.name;
  content.quality = row.quality || 0;
  content.picture = icon || ResConfig.getUItemIconUrl(id);
  if (type === GameDataConfig.ITEM_TYPE_HERO_FRAGMENT) {
    content.tab = HERO_PIECE;
    content.piece = content.quality;
    content.country = TemplateReader.getTemplateById(TemplateReader.HERO, owner)?.country ?? 0;
  } else if (type === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT && funid === 1) {
    content.tab = TROOP_PIECE;
    content.piece = content.quality;
    content.country = TemplateReader.getTemplateById(TemplateReader.ARMY, owner)?.country ?? 0;
  } else if (
    type === GameDataConfig.ITEM_TYPE_USE ||
    type === TALENT_STONE ||
    type === GameDataConfig.ITEM_TYPE_GSTONE ||
    (type === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT && funid === 2)
  ) {
    content.tab = SECOND_PICTURE;
    content.second = second;
  } else if (type === SKIN_ITEM) {
    const skin = TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, row.data);
    content.tab = SKIN_TAB;
    if (skin) content.picture = lookPicture(skin);
    content.piece = skin?.quality ?? 0;
  }
  return content;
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

import {
  getActivityGodRecruitArmyID,
  getActivityGodRecruitHeroID,
  getActivityTimelimitRecruitArmyID,
} from '../activity/featured';
import {
  getWishHeroStates,
  getOpenWishNextOpenRecruitNumber,
  getOpenWishPosNumber,
  getWishHeroId,
  getWishHeroState,
  isWishOpen,
  getOpenWishPosRecruitNumber,
} from './wishes';
import { GameDataConfig } from '../core/GameDataConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { UiList } from '../engine/ui/UiList';
import { CampData } from '../hero/troops/CampData';
import { HeroData } from '../hero/heroes/HeroData';
import { ComSlot } from '../ui/widgets/ComSlot';
import { isTroopPool } from './poolRules';
import { PubTab } from './PubTab';
import { ResConfig } from '../core/ResConfig';
import { PubData } from './PubData';
import { BOXES } from './wishRules';

// Slots that show the heroes and troop types that the player has wished for, on the pool pages and in `PubWish`.

type UnitSlot = UiOf<'Pub/unit_slot'>;

const ALL_TRUE_TEXT = 702237;

/** Pages of the controller `c_herostate`: whether the player owns the hero or troop type. */
export enum OwnerMark {
  NONE,
  NOT_OWNED,
  OWNED,
  PREVIEW,
  WITH_TOP_STAR,
}

/** Pages of the controller `c_style` of a slot. */
export enum SlotStyle {
  PLAIN,
  /** An event features the hero or troop type. */
  FEATURED,
  LOCKED,
}

/** Background of each open slot without a wish, as index in `ComSlot.ICON_BG`. */
const BACKGROUNDS: Partial<Record<PubTab, readonly number[]>> = {
  [PubTab.Senior]: [5, 6, 6, 7],
  [PubTab.Army_Normal]: [4, 5, 6],
  [PubTab.Army_Senior]: [5, 6, 7],
};
/** Index in `ComSlot.ICON_BG`, for closed slots and other pools. */
const PLAIN_BACKGROUND = 1;

/** Shows the hero or troop type of a reward "type:id:count" in the colour of its grade, with its first stars. */
export function fillUnit(slot: UnitSlot, entry: string): void {
  const [type, id] = entry.split(':').map(Number);
  const isHero = type === GameDataConfig.COST_TYPE_HERO;
  const hero = isHero ? TemplateReader.getTemplateById(TemplateReader.HERO, id) : undefined;
  const troop = hero ? undefined : TemplateReader.getTemplateById(TemplateReader.ARMY, id);
  // Colours are numbered one higher than grades.
  const grade = hero?.potential ?? troop?.quality ?? 0;
  ComSlot.setComSlot(slot, entry, false)
    .setcolorByQuality(grade + 1)
    .setOnClick(false);
  slot.getChild('star').visible = true;
  slot.getChild('star').setPage('c_star', hero?.star ?? troop?.initStar ?? 0);
  slot.getChild('text_name').text = hero?.name ?? troop?.name ?? '';
}

/** Shows a hero or troop type, and whether the player owns it. */
export function showUnit(slot: UnitSlot, tab: PubTab, id: number): void {
  const type = isTroopPool(tab) ? GameDataConfig.COST_TYPE_ARMY : GameDataConfig.COST_TYPE_HERO;
  fillUnit(slot, `${type}:${id}:1`);
  slot.setPage('c_herostate', ownerMarkOf(tab, id));
}

function ownerMarkOf(tab: PubTab, id: number): OwnerMark {
  const star = isTroopPool(tab) ? starOfTroop(id) : HeroData.getHeroById(id)?.star;
  if (star === undefined) return OwnerMark.NOT_OWNED;
  return star >= SysGameConfig.HERO_MAX_STAR_LEVEL ? OwnerMark.WITH_TOP_STAR : OwnerMark.OWNED;
}

/** Stars of the player's troop type; undefined if he does not own it. */
const starOfTroop = (id: number) => (CampData.inst.getIsHadArmy(id) ? CampData.inst.getCamp(id)?.star : undefined);

/** Whether a running event features the hero or troop type. Two events can feature troop types. */
function isFeatured(tab: PubTab, id: number): boolean {
  if (!isTroopPool(tab)) return id === getActivityGodRecruitHeroID();
  return id === getActivityTimelimitRecruitArmyID() || id === getActivityGodRecruitArmyID();
}

/** Shows a wish slot. `id` is the hero or troop type that the player has wished for; 0 shows an empty slot. */
function showWishSlot(slot: UnitSlot, tab: PubTab, index: number, id: number): void {
  const isOpen = index < getOpenWishPosNumber(tab);
  const hasWish = isOpen && id > 0;
  ComSlot.clear(slot);
  slot.getChild('star').visible = hasWish;
  slot.setPage('c_herostate', OwnerMark.NONE);
  slot.setPage('c_lock', !isOpen);
  slot.setPage('c_add', !hasWish);
  const isFulfilled = hasWish && !!getWishHeroState(tab, index);
  slot.setPage('c_get', isFulfilled);
  slot.setPage('c_style', hasWish && isFeatured(tab, id) ? SlotStyle.FEATURED : SlotStyle.PLAIN);
  if (hasWish) showUnit(slot, tab, id);
  else slot.getChild('lod_bg').url = ComSlot.ICON_BG[isOpen ? backgroundOf(tab, index) : PLAIN_BACKGROUND];
}

/** Background of an open slot without a wish, as index in `ComSlot.ICON_BG`. */
const backgroundOf = (tab: PubTab, index: number): number => BACKGROUNDS[tab]?.[index] ?? PLAIN_BACKGROUND;

/** Lists the wishes of a pool on its page. A tap on a slot opens the window for wishes. */
export function drawWishes(list: UiList, tab: PubTab, slotCount: number): void {
  list.itemRenderer = (index: number, place: UiOf<'Pub/Pub.list_recruit_item.list_heroshow_item'>) => {
    showWishSlot(place.getChild('btn_hero'), tab, index, getWishHeroId(tab, index));
    place.offAll(list);
    place.onClick(list, () => openWishes(tab, index));
  };
  list.numItems = slotCount;
}

/**
 * Opens the window for wishes, or shows why the wishes cannot be changed. Called after a tap on a slot on a pool's
 * page.
 */
function openWishes(tab: PubTab, index: number): void {
  const canChangeAny = getWishHeroStates(tab).includes(0);
  if (!isWishOpen(tab)) prompt(Text.WISHES_OPEN_IN, getOpenWishNextOpenRecruitNumber());
  else if (index >= getOpenWishPosNumber(tab)) prompt(Text.WISH_NOT_OPEN);
  else if (canChangeAny) openPanel(PanelManageIdx.PUB_WISH, { tab });
  else prompt(ALL_TRUE_TEXT);
}

type Place = UiOf<'Pub/Com_wish.list_wish_item'>;

const OPENS_IN_TEXT = 713040;
/** Quality whose colour the grade A has. Higher grades have the next colours. */
const QUALITY_OF_A = 4;

/**
 * Shows a wish that is being edited. A closed slot says how many more draws open it. In troop pools, each slot shows
 * its grade. `wishes` are the heroes or troop types in the open slots.
 */
export function showWishPlace(place: Place, pool: PubTab, slot: number, wishes: readonly number[]): void {
  showWishSlot(place.getChild('btn_hero'), pool, slot, wishes[slot] ?? 0);
  const isClosed = slot >= wishes.length;
  place.getChild('text_tips').text = isClosed ? closedSlotText(slot) : '';
  showGrade(place, pool, slot);
}

/** Says how many more draws open a slot for wishes. Only the senior pool has closed slots. */
function closedSlotText(slot: number): string {
  const drawsMade = PubData.current.getRecruitTotalValue(PubTab.Senior);
  return TemplateReader.getLanguageById(OPENS_IN_TEXT, [getOpenWishPosRecruitNumber(slot) - drawsMade]);
}

/** In troop pools, shows the grade for which a slot is, in the colour of the grade. */
function showGrade(place: Place, pool: PubTab, slot: number): void {
  const gradeText = place.getChild('text_grade');
  const troopBox = isTroopPool(pool) ? BOXES[pool]?.[slot] : undefined;
  gradeText.text = troopBox?.grade.toUpperCase() ?? '';
  // Each slot is for the next higher grade. The senior pool begins one grade higher than the common one.
  const firstQuality = pool === PubTab.Army_Normal ? QUALITY_OF_A : QUALITY_OF_A + 1;
  if (troopBox) gradeText.color = ResConfig.getTxtQulityColor(firstQuality + slot);
}

import { ActivityLogic } from '../activity/ActivityLogic';
import { GameDataConfig } from '../core/GameDataConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { CampData } from '../hero/troops/CampData';
import { HeroData } from '../hero/heroes/HeroData';
import { ComSlot } from '../ui/widgets/ComSlot';
import { isTroopPool } from './poolRules';
import { PubLogic } from './PubLogic';
import { PubTab } from './PubTab';

// Slots that show the heroes and troop types that the player has wished for, on the pool pages and in `PubWish`.

type UnitSlot = UiOf<'Pub/unit_slot'>;

const ALL_TRUE_TEXT = 702237;
const NOT_OWNED = 1;
const OWNED = 2;
const TOP_STAR = 4;
/** Background of each open slot without a wish, as index in `ComSlot.ICON_BG`. */
const GROUNDS: Partial<Record<PubTab, readonly number[]>> = {
  [PubTab.Senior]: [5, 6, 6, 7],
  [PubTab.Army_Normal]: [4, 5, 6],
  [PubTab.Army_Senior]: [5, 6, 7],
};
const PLAIN = 1;

/** Shows a hero or troop type in the colour of its grade. */
export function fillUnit(slot: UnitSlot, entry: string): void {
  const [type, id] = entry.split(':').map(Number);
  const hero =
    type === GameDataConfig.COST_TYPE_HERO ? TemplateReader.getTemplateById(TemplateReader.HERO, id) : undefined;
  const troop = hero ? undefined : TemplateReader.getTemplateById(TemplateReader.ARMY, id);
  ComSlot.setComSlot(slot, entry, false)
    .setcolorByQuality((hero?.potential ?? troop?.quality ?? 0) + 1)
    .setOnClick(false);
  slot.getChild('star').visible = true;
  slot.getChild('star').setPage('c_star', hero?.star ?? troop?.initStar ?? 0);
  slot.getChild('text_name').text = hero?.name ?? troop?.name ?? '';
}

export function showUnit(slot: UnitSlot, tab: PubTab, id: number): void {
  fillUnit(slot, `${isTroopPool(tab) ? GameDataConfig.COST_TYPE_ARMY : GameDataConfig.COST_TYPE_HERO}:${id}:1`);
  const star = isTroopPool(tab)
    ? CampData.inst.getIsHadArmy(id)
      ? CampData.inst.getCamp(id)?.star
      : undefined
    : HeroData.getHeroById(id)?.star;
  slot.setPage(
    'c_herostate',
    star === undefined ? NOT_OWNED : star >= SysGameConfig.HERO_MAX_STAR_LEVEL ? TOP_STAR : OWNED,
  );
}

function isFeatured(tab: PubTab, id: number): boolean {
  if (!isTroopPool(tab)) return id === ActivityLogic.getActivityGodRecruitHeroID();
  return id === ActivityLogic.getActivityTimelimitRecruitArmyID() || id === ActivityLogic.getActivityGodRecruitArmyID();
}

/** Shows a wish slot. `id` is the hero or troop type that the player has wished for; 0 shows an empty slot. */
export function showWishSlot(slot: UnitSlot, tab: PubTab, index: number, id: number): void {
  const open = index < PubLogic.getOpenWishPosNumber(tab);
  const made = open && id > 0;
  ComSlot.clear(slot);
  slot.getChild('star').visible = made;
  slot.setPage('c_herostate', 0);
  slot.setPage('c_lock', !open);
  slot.setPage('c_add', made ? 0 : 1);
  slot.setPage('c_get', made && PubLogic.inst.getWishHeroState(tab, index) ? 1 : 0);
  slot.setPage('c_style', made && isFeatured(tab, id));
  if (made) showUnit(slot, tab, id);
  else slot.getChild('lod_bg').url = ComSlot.ICON_BG[open ? (GROUNDS[tab]?.[index] ?? PLAIN) : PLAIN];
}

/**
 * Opens the window for wishes, or shows why the wishes cannot be changed. Called after a tap on a slot on a pool's
 * page.
 */
export function openWishes(tab: PubTab, index: number): void {
  const { inst } = PubLogic;
  if (!inst.m_data.isWishOpen(tab)) prompt(Text.WISHES_OPEN_IN, PubLogic.getOpenWishNextOpenRecruitNumber());
  else if (index >= PubLogic.getOpenWishPosNumber(tab)) prompt(Text.WISH_NOT_OPEN);
  else if (inst.getWishHeroStates(tab).includes(0)) openPanel(PanelManageIdx.PUB_WISH, { tab });
  else prompt(ALL_TRUE_TEXT);
}

import { prompt } from '../../core/prompt';
import { Text } from '../../core/texts';
import { BagData } from '../../items/BagData';
import { Callback } from '../../engine/Callback';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { MarchingClass } from '../marches/MarchingClass';
import { MarchStatus } from '../rules';
import { MessageBoxID } from '../../core/MessageBoxID';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { TemplateReader } from '../../core/TemplateReader';
import { openPanel } from '../../core/openPanel';
import { TroopsTab } from '../../core/panelTabs';

// Commands for one of the player's marches, which several windows offer: protection, ambush, automatic gathering and
// healing

const GIVES_UP_PROTECTION_TEXT = 800094;
const NOBODY_HURT_TEXT = 802131;

/**
 * Offers banners (items that protect a march). If the march is protected already, asks whether to end its protection.
 */
export function changeProtection(march: MarchingClass): void {
  const { heroUIdsStr } = march;
  if (CrossServerLogic.inst.IsCrossTruce()) prompt(Text.TRUCE_HOLDS);
  else if (!march.IsProtectiveTime()) openPanel(PanelManageIdx.RMAP_TEAM_PROTECT, { heroUIdsStr });
  else
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      title: TemplateReader.getLanguageById(Text.MARCH_PROTECTION),
      content: TemplateReader.getLanguageById(Text.MARCH_PROTECTION_GIVE_UP),
      popupID: MessageBoxID.RMAP_REMOVE_PROTECTIVE,
      okHandler: Callback.of(null, () => ResouMapLogic.sendRemoveProtectiveCover(heroUIdsStr)),
    });
}

/**
 * Opens the settings for automatic gathering of the march's troop group. If the limit of collected rewards is reached,
 * asks the player to claim them first.
 */
export function setAutoPick(march: MarchingClass): void {
  const group = PlayerGroupsData.inst.getGroupsByUID(march.groupUid);
  const areRewardsFull = PlayerGroupsData.AutoQHRewardMax;
  if (!areRewardsFull) openPanel(PanelManageIdx.FORCE_AUTO_RMap, { groupsArr: group ? [group] : [] });
  else
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById(Text.AUTOMATIC_REWARDS_FULL),
      okHandler: Callback.of(null, () => openPanel(PanelManageIdx.FORCE_MAIN, { tab: TroopsTab.AUTOMATIC_FIELD_MAP })),
    });
}

/** Lays the march in ambush or ends its ambush. Ambushes are forbidden during a truce and in peaceful areas. */
export function changeAmbush(march: MarchingClass): void {
  const { x, y } = march.aimsData.point;
  const isPeacefulArea = ResouMapData.JudgePosIsArea(x, y)?.pvp === 0;
  const startAmbush = () => ResouMapLogic.sendAmbush(march.heroUIdsStr);
  if (CrossServerLogic.inst.IsCrossTruce()) prompt(Text.TRUCE_HOLDS);
  else if (march.status === MarchStatus.AMBUSHES) ResouMapLogic.sendRemoveAmbush(march.heroUIdsStr);
  else if (isPeacefulArea) prompt(Text.PEACEFUL_START_AREA);
  else if (!march.IsProtectiveTime()) startAmbush();
  else
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById(GIVES_UP_PROTECTION_TEXT),
      okHandler: Callback.of(null, startAmbush),
    });
}

/** Heals the wounded heroes of the march by an item. Defeated heroes cannot be healed. */
export function heal(march: MarchingClass, item: number): void {
  const hasWounded = march.heroSInfo.some(({ heroHpPer }) => heroHpPer > 0 && heroHpPer < 100);
  if (march.HpPer >= 100 || !hasWounded) prompt(NOBODY_HURT_TEXT);
  else if (!BagData.inst.getItemNum(item))
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: item, demandNum: 1 });
  else ResouMapLogic.sendUseTreasureBloodBottle(march.heroUIdsStr, item);
}

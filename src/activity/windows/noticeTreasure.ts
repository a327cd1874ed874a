import { ComFunConfig } from '../../core/ComFunConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { BOSS_TREASURE, KINGS_TREASURE } from '../../court/BaseTreasureClass';
import { PalaceData } from '../../court/PalaceData';
import { readChests, treasurePlace } from '../../court/treasurePlace';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { WorldBossData } from '../../events/WorldBossData';
import { CharData } from '../../player/CharData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { Notice } from '../openingChecks';

// The part of a notice that is about a treasure on the field map: the king's treasure, or the chests that a boss
// leaves.

/** Id of the notice about the chests of a boss. */
const BOSS_CHESTS = 606021;

type NoticeView = UiComponent<'ActivityOpen/com_openning'>;
type ChestItem = UiOf<'ActivityOpen/com_openning.lis_kuang_item'>;
/** A kind of chest: the number of chests, and a reward that they can hold. */
type Chest = ReturnType<typeof readChests>[number] & { reward?: string };

/** The treasure that the notice is about. */
const treasureOf = ({ id }: Notice) =>
  PalaceData.inst.getTreasureInfo(id === BOSS_CHESTS ? BOSS_TREASURE : KINGS_TREASURE);

/** Shows where the treasure is, and its chests. */
export function showTreasure(view: NoticeView, notice: Notice): void {
  const treasure = treasureOf(notice);
  if (!treasure) return;
  const { area, distance } = treasurePlace(treasure.AreaPos);
  view.getChild('text_position').text = `${area?.name ?? ''}${distance}`;
  const chests = chestsOf(notice, treasure.treasureId);
  const list = view.getChild('lis_kuang');
  list.itemRenderer = (index: number, item: ChestItem) => ShiwKuangRemder(item, chests[index]);
  list.numItems = chests.length;
}

/** The kinds of chests in the treasure that a notice is about: the king's treasure (`treasureId`) or that of a boss. */
function chestsOf({ id, rewards_show }: Notice, treasureId: number): Chest[] {
  const shownTreasure = id === BOSS_CHESTS ? treasureOfBoss() : treasureId;
  const treasureRow = TemplateReader.getTemplateById(TemplateReader.HLMAPKINGDOMTREASURE, shownTreasure);
  // The notice has one reward for each kind of chest, in the same order.
  const rewards = splitList(rewards_show);
  return readChests(treasureRow)
    .map((chest, kind) => ({ ...chest, reward: rewards[kind] }))
    .filter(({ count }) => count > 0);
}

/** Id of the treasure that the boss leaves when the players have defeated him. */
function treasureOfBoss(): number {
  const bossId = WorldBossData.inst.worldBossInfo?.bossId ?? 0;
  return TemplateReader.getTemplateById(TemplateReader.HLBOSS, bossId)?.killBox ?? 0;
}

/** Draws a kind of chest: its level, how many there are, and a reward that it can hold. */
function ShiwKuangRemder(item: ChestItem, { element, count, reward }: Chest): void {
  const level = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, element)?.lv ?? 1;
  item.setPage('c_lv', level - 1);
  item.getChild('title').text = String(count);
  const slot = item.getChild('com_slot');
  slot.visible = !!reward;
  if (reward) ComSlot.setComSlot(slot, reward);
}

/** Text with the time until the players can gather at the treasure, and then until the gathering ends. */
export function gatheringText(notice: Notice): string {
  const treasure = treasureOf(notice);
  const { time: now } = CharData;
  const isAnnounced = !!treasure && now < treasure.NoticeTime;
  const deadline = isAnnounced ? treasure.NoticeTime : (treasure?.EndTime ?? 0);
  const text = isAnnounced ? Text.GATHERING_OPENS_IN : Text.GATHERING_ENDS_IN;
  return deadline > now ? TemplateReader.getLanguageById2(text, ComFunConfig.frameTime(deadline - now)) : '';
}

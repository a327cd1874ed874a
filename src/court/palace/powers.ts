import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { ItemViewInfoPopup } from '../../ui/widgets/ItemViewInfoPopup';
import { MinisterLogic } from '../MinisterLogic';
import { PalaceData } from '../PalaceData';

// The powers of the posts at court, for the windows that show and raise them. Each post has a power with levels, and each
// level is a row in the table `MINISTERPOWER`. High levels unlock skills. `powerAttributes` adds up what the levels give.

export const posts = () => TemplateReader.getTemplateArray(TemplateReader.MINISTER);
export const powerRow = (id: number | undefined) => TemplateReader.getTemplateById(TemplateReader.MINISTERPOWER, id);

/**
 * The power of a post at court has three levels that strengthen the player:
 * - `own`: raised by the player, strengthens only him.
 * - `holder`: raised by the holder of the post, strengthens all players.
 * - `holderOnly`: strengthens only the holder, so it is 0 for all other players.
 */
export function levelsOf(post: number) {
  const {
    mapMyPower: ownLevels,
    mapMinisterPower: holderLevels,
    mapOtherPower: holderOnlyLevels,
  } = PalaceData.inst.MinisterPowerInfo ?? {};
  const isHolder = MinisterLogic.inst.getOwnMinisterID() === post;
  return {
    own: ownLevels?.[post] ?? 0,
    holder: holderLevels?.[post] ?? 0,
    holderOnly: isHolder ? (holderOnlyLevels?.[post] ?? 0) : 0,
    isHolder,
  };
}

export interface PostSkill {
  /** Id of the power level that unlocks the skill. */
  power: number;
  /** The skill in the form of a reward, "type:id:level". */
  item: string;
  isOpen: boolean;
}

export const skillsOf = (post: number): PostSkill[] =>
  splitList(TemplateReader.getTemplateById(TemplateReader.MINISTER, post)?.skill).map((entry) => {
    const [power, skill, level] = entry.split(':');
    return {
      power: Number(power),
      item: `${ComSlot.SKILL}:${skill}:${level}`,
      isOpen: levelsOf(post).own >= Number(power),
    };
  });

export function showSkill(item: string): void {
  const shown = Callback.of(null, (panel: ItemViewInfoPopup | null) => panel?.isShowTouMing());
  openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: `${item}:0` }, shown);
}

/** Whether a level exists and no higher one follows it. */
export const isHighestLevel = (level: number): boolean => !!powerRow(level) && !powerRow(level + 1);

/** Shows a post in a list of posts, with the player's own level in its power. */
export function drawPost(index: number, row: UiOf<'Palace/power_post'>): void {
  const { id } = posts()[index];
  const { own: ownLevel } = levelsOf(id);
  const power = powerRow(ownLevel);
  row.name = `power_${id}`;
  // Each post has its own icon.
  row.setPage('c_type', index);
  row.getChild('text_name').text = power?.name ?? '';
  row.setPage('c_max', isHighestLevel(ownLevel));
  row.getChild('com_star').setPage('c_star', power?.star ?? 0);
  row.setPage('c_red', PalaceData.inst.getBaseMinisterPowerRedById(id));
}

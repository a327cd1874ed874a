import { explain } from '../../core/explain';
import { ActivityDefineType } from '../../core/ActivityDefineType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ComPublicData } from '../../core/ComPublicData';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityWindow } from '../ActivityWindow';
import { getDataByDefineType } from '../heldActivities';
import { type RowState, rowStates } from '../rowStates';
import { isNotice } from '../runningActivities';
import { pictureOf, withCoinId } from './festivalRows';
import { STONE } from './coinGame';

const CATCH_TEXT = 110172;
const HELP_TEXT = 9900213;

/** Menu of the coin game: the items that can fall, and how many of each the player can still win. */
export class ActivityHolidayCoinMenu extends ActivityWindow<'Holiday/Dropmain'> {
  constructor() {
    super('Holiday/Dropmain');
    const { view } = this;
    view.getChild('btn_start').onClick(this, () => {
      const tab = this.binding.m_activityId;
      if (isNotice(tab)) return prompt(Text.STARTS_SOON);
      this.closeInterfaceAndRestore();
      openPanel(PanelManageIdx.ACTIVITY_HOLIDAY_COINDROP, { tab });
    });
    const help = view.getChild('btn_tips');
    help.onClick(this, () => explain(HELP_TEXT, help));
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    const activity = getDataByDefineType(ActivityDefineType.HOLIDAY_COIN);
    return !!activity && super.onDisplay(Object.assign(record ?? new ComPublicData(), { tab: activity.activityId }));
  }

  /** Lists the items that can fall. Those of which the player can win no more are at the end. */
  refresh(activity: ActivityInfo): void {
    const { view } = this;
    const place = view.getChild('com_place');
    place.getChild('lod_bg').url = pictureOf(activity, ResConfig.getDialogBg('market'));
    ComFunConfig.createHeroSpineAni(place.getChild('lod_hero'), null, CharData.getHeadId);
    view.getChild('text_rewards').text = TemplateReader.getLanguageById(CATCH_TEXT);
    // Stones only stun the hero.
    const items = rowStates(activity).filter(({ row }) => Number(row.type) !== STONE);
    items.sort((a, b) => Number(!winnable(a).left) - Number(!winnable(b).left));
    const list = view.getChild('lst_item');
    list.itemRenderer = (index: number, slot: UiComponent) => drawWinnable(slot, items[index], activity);
    list.numItems = items.length;
  }
}

/** Shows an item, and instead of a count "left/limit": how many of it the player can still win. */
function drawWinnable(slot: UiComponent, item: RowState, activity: ActivityInfo): void {
  const { left, limit } = winnable(item);
  const itemId = withCoinId(item.row.item, activity);
  const countText = ComFunConfig.frameAbridgeColorCurrNoZero(left, limit);
  ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${itemId}:1`).setNum(countText);
}

/** How many of an item the player can still win, and in all. Each catch can bring several of them. */
function winnable({ row, count: catches }: RowState): { left: number; limit: number } {
  const mostCatches = Number(row.num);
  const itemsPerCatch = Number(row.numev);
  return { left: Math.max(0, (mostCatches - catches) * itemsPerCatch), limit: mostCatches * itemsPerCatch };
}

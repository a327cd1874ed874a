import { explain } from '../../core/explain';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ActivitySdkNewLogic } from '../../platform/ActivitySdkNewLogic';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityLogic } from '../ActivityLogic';
import { firstRows } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { getDataByDefineID, getDataByPanelID } from '../heldActivities';
import { isStart } from '../runningActivities';

/** Parts of the event. Each value is the id of the part's panel. */
enum ACTIVITY_GOOD_FORTUNE_TAB {
  FIVE_FORTUNE = PanelManageIdx.ACTIVITY_GOOD_FORTUNE_FIVE_FORTUNE,
  PAY_CARD = PanelManageIdx.ACTIVITY_PAY_CARD,
  GET_CARD = PanelManageIdx.ACTIVITY_COPY_CARD,
}

const ABOUT_PAY_CARD_TEXT = 9900142;
/** Kind of icon for `getSdkIcon`. */
const OF_ACTIVITY = 2;

/** Pages of the controller `state` of a part. */
enum PartKind {
  FIVE_FORTUNES,
  OTHER,
}

type PartItem = UiOf<'ActivityGoodFortune/com_ActivityMain.lst_item_item'>;

/** Overview of the good fortune event, with a button for each of its parts. */
export class ActivityGoodFortune extends ActivityWindow<'ActivityGoodFortune/com_ActivityMain'> {
  constructor() {
    super('ActivityGoodFortune/com_ActivityMain');
  }

  /** Lists the parts of the event. The part that is running is selected. */
  refresh(activity: ActivityInfo): void {
    const parts = firstRows(activity).flatMap(
      ({ define }) => TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, Number(define)) ?? [],
    );
    const list = this.view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: PartItem) => this.drawPart(item, parts[index]));
    list.numItems = parts.length;
    list.selectedIndex = parts.findIndex(({ id }) => {
      const activityOfPart = getDataByDefineID(id);
      return activityOfPart && isStart(activityOfPart.activityId);
    });
  }

  /** Draws a part of the event, with a button that opens or explains it. */
  private drawPart(item: PartItem, part: RowOf<typeof TemplateReader.ACTIVITY_DEFINE>): void {
    const { id, name, icon, panelid, desc } = part;
    const isFiveFortunes = panelid === ACTIVITY_GOOD_FORTUNE_TAB.FIVE_FORTUNE;
    const activityOfPart = getDataByPanelID(panelid);
    item.name = `part_${id}`;
    item.setPage('state', isFiveFortunes ? PartKind.FIVE_FORTUNES : PartKind.OTHER);
    item.getChild('text_title').text = name;
    item.getChild('text_des').text = desc;
    item.getChild('icon').url = ActivitySdkNewLogic.getSdkIcon({ id, icon }, OF_ACTIVITY);
    const button = item.getChild('btn_see');
    button.showRedPoint(!!activityOfPart && ActivityLogic.isShowRedDot(activityOfPart.activityId));
    button.offAll(this);
    button.onClick(this, () => this.openPart(panelid, button));
  }

  /** Opens the window of the five fortunes. The other parts happen elsewhere in the game, and are only explained. */
  private openPart(panel: number, button: UiButton): void {
    if (panel === ACTIVITY_GOOD_FORTUNE_TAB.PAY_CARD) explain(ABOUT_PAY_CARD_TEXT, button);
    else if (panel === ACTIVITY_GOOD_FORTUNE_TAB.GET_CARD) explain(Text.COPY_CARD_HELP, button);
    else if (panel === ACTIVITY_GOOD_FORTUNE_TAB.FIVE_FORTUNE) {
      ManageBasis.PopPanelLogic.stopPopPanel();
      openPanel(PanelManageIdx.ACTIVITY_GOOD_FORTUNE_FIVE_FORTUNE, {
        tab: getDataByPanelID(panel)?.activityId ?? this.binding.m_activityId,
      });
    }
  }
}

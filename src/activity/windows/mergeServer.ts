import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import type { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import type { ComPublicData } from '../../core/ComPublicData';
import { ResConfig } from '../../core/ResConfig';
import { CharData } from '../../player/CharData';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityLogic } from '../ActivityLogic';
import type { ActivityPage } from '../ActivityPage';
import { ActivityParam } from '../ActivityParam';
import { ActivityWindow } from '../ActivityWindow';
import { getDataByDefineType } from '../heldActivities';
import { MERGED_SERVER_PARTS } from '../mergedServers';
import { ActivityPayEveryDay } from '../pages/ActivityPayEveryDay';
import { ActivityDailyRecharge } from '../pages/ActivityPublicList';
import { type RowState, rowStates } from '../rowStates';

const NOT_OPEN_TEXT = 1304;
/** Number of targets in the table that are shown before the server has sent its own. */
const FIRST_TARGETS = 5;

/** Buttons of the activities that follow the merger, by their names in the window. */
const BUTTONS = Object.keys(MERGED_SERVER_PARTS) as (keyof typeof MERGED_SERVER_PARTS)[];

/** Window of the activities that follow the merger of two servers, with a button for each activity. */
export class ActivityMergeServer extends ActivityWindow<'ThreeDayTarget/Mergeservermain'> {
  constructor() {
    super('ThreeDayTarget/Mergeservermain', [GameEventType.ACTIVITY_UPDATE]);
    this.view.getChild('com_head').getChild('lod').url = ResConfig.getDialogBg('throne');
    for (const name of BUTTONS) {
      this.view.getChild(name).onClick(this, () => {
        const activity = getDataByDefineType(MERGED_SERVER_PARTS[name]);
        if (activity) openPanel(activity.panel as PanelManageIdx, { tab: activity.activityId });
        else prompt(NOT_OPEN_TEXT);
      });
    }
  }

  /** Draws a button for each activity, with a red mark if the activity has a reward to claim. */
  refresh({ temActivityDefine: define }: ActivityInfo): void {
    this.view.getChild('com_head').getChild('text_desc').text = define.desc;
    for (const name of BUTTONS) {
      const activity = getDataByDefineType(MERGED_SERVER_PARTS[name]);
      if (!activity) continue;
      const button = this.view.getChild(name);
      button.getChild('img_red').visible = ActivityLogic.isShowRedDot(activity.activityId);
      // The other buttons have fixed titles.
      const isNamedAfterActivity = name === 'btn_PayEveryday' || name === 'btn_PayOneDay';
      if (isNamedAfterActivity) button.text = nameOf(activity);
    }
  }
}

/** A window that contains a page of the activity dialogs. */
abstract class PayWindow extends ActivityWindow<'ThreeDayTarget/PayOneDay' | 'ThreeDayTarget/PayEveryday'> {
  protected abstract readonly page: ActivityPage;

  override onDisplay(record: ComPublicData | null = null): boolean {
    if (!super.onDisplay(record)) return false;
    const { page, view } = this;
    page.fit(view.getChild('lod_page'));
    view.addChild(page);
    return page.onDisplay(Object.assign(new ActivityParam(), { defaultActID: this.binding.m_activityId }));
  }

  override onHide(): void {
    super.onHide();
    this.page.onHide();
  }

  refresh(activity: ActivityInfo): void {
    this.m_strTitle!.text = nameOf(activity);
  }
}

/** Shows the first targets of the table until the server has sent its own targets. */
class FirstDayRecharge extends ActivityDailyRecharge {
  protected override readonly hero = 1028;

  protected override targetsOf(activity: ActivityInfo): RowState[] {
    return activity.mapItem.size ? super.targetsOf(activity) : rowStates(activity).slice(0, FIRST_TARGETS);
  }
}

/** Rewards for the amount that a player pays on one day. */
export class ActivetyCsPayOneDay extends PayWindow {
  protected override readonly closesAtEnd = true;
  protected readonly page = new FirstDayRecharge();

  constructor() {
    super('ThreeDayTarget/PayOneDay');
  }
}

class FirstDaysOfPaying extends ActivityPayEveryDay {
  protected override readonly hero = 1012;
}

/** A reward for paying on each of five days, a prize for all of them, and a free box every day. */
export class ActivityPayEveryDayDialog extends PayWindow {
  protected readonly page = new FirstDaysOfPaying();

  constructor() {
    super('ThreeDayTarget/PayEveryday');
  }
}

/** Name of an activity. Some activities have another name while prices are in colour gold. */
const nameOf = ({ temActivityDefine: { name, name2: nameForColourGold } }: ActivityInfo) =>
  (CharData.isColorGoldSwitch() && nameForColourGold) || name;

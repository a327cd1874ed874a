import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventType } from '../../core/GameEventType';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { ActivitySdkNewLogic } from '../../platform/ActivitySdkNewLogic';
import { activityRows, type ChannelActivity } from './channelActivity';
import { PlantformBoxSp } from './PlantformBoxSp';
import { PlantformLogin } from './PlantformLogin';
import { PlantformNameGift } from './PlantformNameGift';
import type { PlantformPage, WelfareRecord } from './PlantformPage';
import { PlantformPhoneGift } from './PlantformPhoneGift';
import { PlantformQLGift } from './PlantformQLGift';
import { PlantformRecharge } from './PlantformRecharge';
import { PlantformVipGift } from './PlantformVipGift';
import { PlantformWeiduanGift } from './PlantformWeiduanGift';
import { WelfarePages } from './WelfarePages';
import { WelfareWindow } from './WelfareWindow';
import { subTitles, type WelfareTitle } from './welfareTitles';

/**
 * Values of the column `redType`: the entry in the list never or always has a red dot. With any other value, the entry
 * has a red dot while one of its gifts can be claimed.
 */
const NEVER = 1;
const ALWAYS = 2;
/** Classes of the pages, by the column `type` of the list entry that opens them. */
const PAGES: Record<number, new () => PlantformPage> = {
  1: PlantformVipGift,
  2: PlantformWeiduanGift,
  3: PlantformPhoneGift,
  4: PlantformNameGift,
  5: PlantformQLGift,
  6: PlantformBoxSp,
  7: PlantformRecharge,
  8: PlantformWeiduanGift,
  9: PlantformLogin,
};

const FIRST_TITLE = 0;

/** Gifts of a publishing platform. The list of titles depends on the distribution channel. */
export class ActivityPlantformFuli extends WelfareWindow<'PlatformWelfare/PlatformWelfare', WelfareRecord> {
  protected readonly pages = new WelfarePages<WelfareRecord>(this.view, this.view.getChild('lod_insert'));
  private titles: { title: WelfareTitle; red: boolean }[] = [];
  /** Id of the selected title. Its index changes when a title before it disappears. */
  private shownId: number | string = 0;

  constructor() {
    super('PlatformWelfare/PlatformWelfare', [GameEventType.ACTIVITY_SDK_INFO_UPDATE]);
    const list = this.view.getChild('list_Event');
    list.setRenderer(this, this.renderTitle);
    list.on('clickitem', this, () => this.showTitle(list.selectedIndex));
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    if (!super.onDisplay(record)) return false;
    this.view.getChild('lod_banner').url = 'res/bg/banner/bg_banner.png';
    this.showTitle(FIRST_TITLE);
    this.onNewDay();
    return true;
  }

  protected override onNewDay(): void {
    ActivitySdkNewLogic.sendGetSdkActivityInfo();
  }

  /** Lists the titles, and keeps the selected one. If none is selected yet, opens the first one. */
  override refresh(activity: ChannelActivity): void {
    super.refresh(activity);
    this.titles = listedTitles(activity);
    const list = this.view.getChild('list_Event');
    list.numItems = this.titles.length;
    const hasSeveralTitles = this.titles.length > 1;
    list.visible = hasSeveralTitles;
    const index = this.titles.findIndex(({ title }) => title.id === this.shownId);
    list.selectedIndex = index;
    const isStillListed = index >= 0;
    // The page of a title that has disappeared stays open while the player can choose another title in the list.
    const staysOpen = isStillListed || (!!this.shownId && hasSeveralTitles);
    if (!staysOpen) this.showTitle(FIRST_TITLE);
  }

  private renderTitle(index: number, item: UiComponent): void {
    const { title, red } = this.titles[index];
    item.getChild('title').text = title.title;
    item.showRedPoint(red);
  }

  private showTitle(index: number): void {
    const title = this.titles[index]?.title;
    const Page = title && PAGES[Number(title.type)];
    this.shownId = title?.id ?? 0;
    this.view.getChild('list_Event').selectedIndex = index;
    if (Page) this.pages.show(Number(title.type), Page, { actData: this.activity, temp: title });
  }
}

function listedTitles(activity: ChannelActivity): { title: WelfareTitle; red: boolean }[] {
  return ActivitySdkNewLogic.getTitleArrayByDefineId(activity.temActivityDefine.id)
    .filter((title) => isListed(title, activity))
    .map((title) => ({ title, red: hasRedDot(title, activity) }))
    .sort((a, b) => (a.title.sort ?? 0) - (b.title.sort ?? 0) || a.title.id - b.title.id);
}

/** Some titles disappear when all their gifts are claimed. */
function isListed(title: WelfareTitle, activity: ChannelActivity): boolean {
  const rows = activityRows(activity);
  const hasUnclaimedGift = () =>
    subTitles(title).some(({ type }) => ActivitySdkNewLogic.getShowByType(rows, activity, type, title.type));
  return !title.disappear || hasUnclaimedGift();
}

function hasRedDot(title: WelfareTitle, activity: ChannelActivity): boolean {
  if (title.redType === ALWAYS) return true;
  if (title.redType === NEVER) return false;
  const rows = activityRows(activity);
  return subTitles(title).some(({ type }) => ActivitySdkNewLogic.getRedBySingle(rows, activity, type, title.type));
}

import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventType } from '../../core/GameEventType';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { ActivitySdkLogic } from '../../platform/ActivitySdkLogic';
import type { ChannelActivity, ChannelRow } from './channelActivity';
import type { GiftPage } from './GiftPage';
import { SDKBoxGift } from './SDKBoxGift';
import { SDKNameGift } from './SDKNameGift';
import { SDKPhoneGift } from './SDKPhoneGift';
import { SDKQLGift } from './SDKQLGift';
import { SDKVipGift } from './SDKVipGift';
import { WelfarePages } from './WelfarePages';
import { WelfareWindow } from './WelfareWindow';

// Kinds of tabs. The table of gifts numbers the same kinds from 1, in its column `type`.
const VIP = 0;
const DESKTOP_CLIENT = 1;
/** Classes of the pages. The index is the `kind` of the tab that opens the page. */
const PAGES: (new () => GiftPage)[] = [SDKVipGift, SDKBoxGift, SDKPhoneGift, SDKQLGift, SDKNameGift];

/** Gifts of one web platform, with a tab for each of its services. */
export class ActivitySDKFuli extends WelfareWindow<'GiftVarn/Com_Varn', ChannelActivity> {
  protected readonly pages = new WelfarePages<ChannelActivity>(this.view, this.view.getChild('lod_des'));
  private tabs: { kind: number; title: string }[] = [];
  private kind = -1;

  constructor() {
    // The platform reports the VIP level later. The tab of the VIP gifts may then need its red point.
    super('GiftVarn/Com_Varn', [GameEventType.ACTIVITY_SDK_VIPLEVEL_UPDATE]);
    this.view.getChild('list_Event').setRenderer(this, this.renderTab);
    this.view.getChild('list_Event').on('clickitem', this, this.chooseTab);
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    this.kind = -1;
    return super.onDisplay(record);
  }

  /** Lists the tabs that a setting names, "kind,title|…", without those that offer nothing now. */
  override refresh(activity: ChannelActivity): void {
    super.refresh(activity);
    this.tabs = TemplateReader.getGameConfig(Setting.WELFARE_TABS)
      .split('|')
      .map((entry) => entry.split(','))
      .map(([kind, title]) => ({ kind: Number(kind), title: title ?? '' }))
      .filter(({ kind }) => this.isOffered(kind));
    const list = this.view.getChild('list_Event');
    list.numItems = this.tabs.length;
    // When the selected tab disappears, its page stays open until the player chooses another tab.
    const hasSelection = this.kind >= 0;
    if (!hasSelection) this.show(this.tabs[0]?.kind ?? -1);
    list.selectedIndex = this.tabs.findIndex(({ kind }) => kind === this.kind);
  }

  private isOffered(kind: number): boolean {
    if (kind === VIP) return ActivitySdkLogic.getShowByType(gifts(), this.activity);
    return kind !== DESKTOP_CLIENT || SysGameConfig.ISSHOWWEIDUANACT;
  }

  private renderTab(index: number, tab: UiComponent): void {
    const { kind, title } = this.tabs[index];
    tab.getChild('title').text = title;
    const hasGiftsInTable = kind === VIP || kind === DESKTOP_CLIENT;
    tab.showRedPoint(hasGiftsInTable && ActivitySdkLogic.isShowRedDotByType(gifts(), this.activity, kind + 1));
  }

  private chooseTab(): void {
    this.show(this.tabs[this.view.getChild('list_Event').selectedIndex]?.kind ?? this.kind);
  }

  private show(kind: number): void {
    this.kind = kind;
    const Page = PAGES[kind];
    if (!Page) return;
    this.view.setPage('c_type', kind);
    this.pages.show(kind, Page, this.activity);
  }
}

function gifts(): ChannelRow[] {
  return TemplateReader.getTemplateArray(TemplateReader.GIFT_Varn);
}

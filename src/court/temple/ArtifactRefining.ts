import { canPay } from '../../core/costs';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { UiProgressBar } from '../../engine/ui/UiProgressBar';
import { HeroData } from '../../hero/heroes/HeroData';
import { BagData } from '../../items/BagData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { payOrSource, showSource } from '../../ui/widgets/costLine';
import { refiningsLeft } from '../artifactRules';
import { TempleArtifactLogic as Artifacts } from '../TempleArtifactLogic';
import type { TempleArtifactDetail } from './TempleArtifactDetail';
import { StarTexts, starText } from './StarTexts';

const TIMES_TEXT = 301011;
const MOST_AT_ONCE = 5;
/** Pages of the controller `c_lianhua`: what the player can do with the artifact next. */
enum RefiningPage {
  REFINING,
  STAR,
  COMPLETE,
  REFINING_AT_TOP,
}

/**
 * The refining page of an artifact. Refining raises the attributes of the artifact until all have reached the maximum
 * of its star. Then the player can pay for the next star, which has higher maxima and brings further attributes; they
 * scroll through a line of text. `initCL` draws the page after each reply, and `updataItem` only the prices when the
 * player's items change.
 */
export class ArtifactRefining {
  /** Attributes that the artifact can refine at its star, each with its maximum. */
  private rows: RowOf<'TempleWepCL'>[] = [];
  /** What the player can do with the artifact next. Set by `initCL`. */
  private page = RefiningPage.REFINING;
  readonly starTexts: StarTexts;

  constructor(private readonly window: TempleArtifactDetail) {
    this.starTexts = new StarTexts(window.view);
  }

  /** Connects the buttons of the page once, when the window is created. */
  bind(): void {
    const { view } = this.window;
    view.getChild('lst_bar').setRenderer(this, this.showBarRender);
    view.getChild('btn_up').onClick(this, () => this.refine(1));
    view.getChild('btn_upMany').onClick(this, () => this.refine(this.severalTimes));
    view.getChild('btn_starUp').onClick(this, () => {
      // Without enough items, `payOrSource` shows where to get them and returns false.
      if (payOrSource(this.costs.join())) Artifacts.sendUpgradeStarReq(this.id);
    });
    view.getChild('btn_lvTips').onClick(this, () =>
      openPanel(PanelManageIdx.TEMPLE_REFRESH_PROPS, {
        templeData: this.window.row,
        templePowerData: this.window.artifact,
      }),
    );
    (['com_cost1', 'com_cost2'] as const).forEach((name, i) =>
      view.getChild(name).onClick(this, () => this.costs[i] && showSource(this.costs[i])),
    );
    // `false`: shows where to get the item, but not how many are needed.
    view.getChild('lod_costItem').onClick(this, () => this.starItem && showSource(this.starItem, false));
  }

  private get id(): number {
    return this.window.record.id;
  }

  private get star(): number {
    return this.window.artifact?.rank ?? 0;
  }

  private get nextStar(): RowOf<'TempleWepCLUpgrade'> | undefined {
    return Artifacts.getTempleUpgrade(this.id, this.star + 1)[0];
  }

  /** First item that the next star costs, "type:id:count". */
  private get starItem(): string {
    return splitList(this.nextStar?.cost)[0] ?? '';
  }

  /** Price for refining once, "type:id:count". */
  private get price(): string {
    return splitList(this.rows[0]?.cost)[0] ?? '';
  }

  /** How often the player can pay for refining. */
  private get payableTimes(): number {
    const [, id, count] = this.price.split(':').map(Number);
    return Math.floor(BagData.inst.getItemNum(id) / count);
  }

  /**
   * Number of times that the button for several refinings offers: limited by what the player can pay and by what still
   * has an effect.
   */
  private get severalTimes(): number {
    const usefulTimes = Math.min(MOST_AT_ONCE, refiningsLeft(this.rows, this.window.artifact?.propMap ?? {}));
    return this.payableTimes > 1 ? Math.min(this.payableTimes, usefulTimes) : usefulTimes;
  }

  private priceFor(count: number): string {
    const [type, id, each] = this.price.split(':').map(Number);
    return `${type}:${id}:${each * count}`;
  }

  /** Prices below the buttons: for refining once and several times, or for the next star. */
  private get costs(): string[] {
    if (this.page === RefiningPage.STAR) return splitList(this.nextStar?.cost);
    return this.canRefine ? [this.price, this.priceFor(this.severalTimes)] : [];
  }

  private get canRefine(): boolean {
    // `rows` is empty until the page is first opened.
    const isForRefining = this.page === RefiningPage.REFINING || this.page === RefiningPage.REFINING_AT_TOP;
    return isForRefining && this.rows.length > 0;
  }

  private refine(times: number): void {
    if (payOrSource(this.priceFor(times))) Artifacts.sendQuenchingReq(this.id, times);
  }

  private get hasHighestStar(): boolean {
    return this.star >= Math.min(SysGameConfig.HERO_MAX_STAR, GameDataConfig.HERO_STAR);
  }

  /** The next star is possible when all attributes have reached the maximum of the present one. */
  private pageToShow(): RefiningPage {
    const isFullyRefined = Artifacts.isCanStarUp(this.id);
    if (this.hasHighestStar) return isFullyRefined ? RefiningPage.COMPLETE : RefiningPage.REFINING_AT_TOP;
    return isFullyRefined ? RefiningPage.STAR : RefiningPage.REFINING;
  }

  /** Draws the page when it is opened, and after the artifact was refined or has gained a star. */
  initCL(): void {
    const { view } = this.window;
    // 1002 is artifact 100 with two stars.
    const artifactAndStar = 10 * this.id + this.star;
    // Each row is an attribute that refining raises at this star.
    this.rows = Artifacts.getTemoleCL(artifactAndStar);
    view.getChild('lst_bar').numItems = this.rows.length;
    view.getChild('com_star').setPage('c_star', this.star);

    this.page = this.pageToShow();
    view.setPage('c_lianhua', this.page);
    const [, starItemId] = this.starItem.split(':');
    view.getChild('lod_costItem').url = starItemId ? ResConfig.getUItemIconUrl(starItemId) : '';
    this.updataItem();
    this.starTexts.show(this.hasHighestStar ? [] : splitList(this.nextStar?.propertyType).map(starText));
  }

  /** Updates the prices on the buttons and the owned amounts. */
  updataItem(): void {
    const { view } = this.window;
    const { costs } = this;
    if (this.canRefine) {
      view.getChild('btn_up').showRedPoint(this.payableTimes > 0);
      view.getChild('btn_upMany').title = TemplateReader.getLanguageById2(TIMES_TEXT, this.severalTimes);
      view.getChild('btn_upMany').showRedPoint(this.payableTimes > 1);
    }
    if (this.page === RefiningPage.STAR) view.getChild('btn_starUp').showRedPoint(costs.every((cost) => canPay(cost)));

    // Shows each price with the number of these items that the player has.
    (['com_cost1', 'com_cost2'] as const).forEach((name, i) => {
      const cost = costs[i];
      if (!cost) return;
      const label = view.getChild(name);
      ComSlot.setComSlot(label.getChild('icon'), cost, false).setOnClick(false);
      label.title = ComFunConfig.frameColorCurrItem2(cost);
    });
  }

  /** Draws a refined attribute: its value, and the maximum at the artifact's present star. */
  private showBarRender(index: number, bar: UiProgressBar<'Temple/refine_bar'>): void {
    const { property, max } = this.rows[index];
    const value = this.window.artifact?.propMap[property] ?? 0;
    bar.max = max;
    bar.value = value;
    bar.setPage('c_max', value >= max);
    bar.getChild('title').text = `${value}/${max}`;
    bar.getChild('text_prop1').text = HeroData.getLgIDbyNameText(property);
  }
}

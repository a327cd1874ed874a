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
 * of its star. Then the player can pay for the next star, which has higher maxima and brings further attributes.
 *
 * `initCL` draws the whole page when it opens and after each reply. `updataItem` draws only what depends on the
 * player's items, and is also called when these change.
 */
export class ArtifactRefining {
  /** What the player can do with the artifact next; null until the page is first opened. */
  private page: RefiningPage | null = null;
  /** Attributes that the artifact can refine at its star, each with its maximum. */
  private rows: RowOf<'TempleWepCL'>[] = [];
  /** The line of text that shows what the next star brings. */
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
      if (payOrSource(this.starPrices.join())) Artifacts.sendUpgradeStarReq(this.id);
    });
    view.getChild('btn_lvTips').onClick(this, () =>
      openPanel(PanelManageIdx.TEMPLE_REFRESH_PROPS, {
        templeData: this.window.row,
        templePowerData: this.window.artifact,
      }),
    );
    (['com_cost1', 'com_cost2'] as const).forEach((name, i) =>
      view.getChild(name).onClick(this, () => this.shownPrices[i] && showSource(this.shownPrices[i])),
    );
    // `false`: shows where to get the item, but not how many are needed.
    view.getChild('lod_costItem').onClick(this, () => this.starPrices[0] && showSource(this.starPrices[0], false));
  }

  private refine(times: number): void {
    if (payOrSource(this.refiningPrice(times))) Artifacts.sendQuenchingReq(this.id, times);
  }

  /** Draws the page when it is opened, and after the artifact was refined or has gained a star. */
  initCL(): void {
    const { view } = this.window;
    // 1002 is artifact 100 with two stars.
    const artifactAndStar = 10 * this.id + this.star;
    this.rows = Artifacts.getTemoleCL(artifactAndStar);
    view.getChild('lst_bar').numItems = this.rows.length;
    view.getChild('com_star').setPage('c_star', this.star);

    const hasHighestStar = this.star >= Math.min(SysGameConfig.HERO_MAX_STAR, GameDataConfig.HERO_STAR);
    // The next star is possible when all attributes have reached the maximum of the present one.
    const isFullyRefined = Artifacts.isCanStarUp(this.id);
    if (hasHighestStar) this.page = isFullyRefined ? RefiningPage.COMPLETE : RefiningPage.REFINING_AT_TOP;
    else this.page = isFullyRefined ? RefiningPage.STAR : RefiningPage.REFINING;
    view.setPage('c_lianhua', this.page);

    const [, starItemId] = (this.starPrices[0] ?? '').split(':');
    view.getChild('lod_costItem').url = starItemId ? ResConfig.getUItemIconUrl(starItemId) : '';
    this.updataItem();
    this.starTexts.show(hasHighestStar ? [] : splitList(this.nextStar?.propertyType).map(starText));
  }

  /** Updates the prices, the player's items beside them, and the buttons that these items allow. */
  updataItem(): void {
    const { view } = this.window;
    if (this.isForRefining) {
      view.getChild('btn_up').showRedPoint(this.payableTimes > 0);
      view.getChild('btn_upMany').title = TemplateReader.getLanguageById2(TIMES_TEXT, this.severalTimes);
      view.getChild('btn_upMany').showRedPoint(this.payableTimes > 1);
    }
    if (this.page === RefiningPage.STAR)
      view.getChild('btn_starUp').showRedPoint(this.starPrices.every((price) => canPay(price)));

    // Shows each price with the number of these items that the player has.
    const { shownPrices } = this;
    (['com_cost1', 'com_cost2'] as const).forEach((name, i) => {
      const price = shownPrices[i];
      if (!price) return;
      const label = view.getChild(name);
      ComSlot.setComSlot(label.getChild('icon'), price, false).setOnClick(false);
      label.title = ComFunConfig.frameColorCurrItem2(price);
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
  private get id(): number {
    return this.window.record.id;
  }

  private get star(): number {
    return this.window.artifact?.rank ?? 0;
  }

  // Prices, as "type:id:count"

  /** The prices below the buttons: for refining once and several times, or both parts of the price of the next star. */
  private get shownPrices(): string[] {
    if (this.page === RefiningPage.STAR) return this.starPrices;
    return this.isForRefining ? [this.refiningPrice(1), this.refiningPrice(this.severalTimes)] : [];
  }

  private get nextStar(): RowOf<'TempleWepCLUpgrade'> | undefined {
    return Artifacts.getTempleUpgrade(this.id, this.star + 1)[0];
  }

  /** What the next star costs: an item, and silver. */
  private get starPrices(): string[] {
    return splitList(this.nextStar?.cost);
  }

  private get isForRefining(): boolean {
    return this.page === RefiningPage.REFINING || this.page === RefiningPage.REFINING_AT_TOP;
  }

  private refiningPrice(times: number): string {
    const [type, id, countForOne] = splitList(this.rows[0].cost)[0].split(':').map(Number);
    return `${type}:${id}:${countForOne * times}`;
  }

  /** How often the player can pay for refining. */
  private get payableTimes(): number {
    const [, id, countForOne] = this.refiningPrice(1).split(':').map(Number);
    return Math.floor(BagData.inst.getItemNum(id) / countForOne);
  }

  /**
   * How often the button for several refinings refines: as long as that has an effect and the player can pay. If he
   * cannot pay for two, the button keeps the full number, and a tap shows where to get the items.
   */
  private get severalTimes(): number {
    const usefulTimes = Math.min(MOST_AT_ONCE, refiningsLeft(this.rows, this.window.artifact?.propMap ?? {}));
    return this.payableTimes > 1 ? Math.min(this.payableTimes, usefulTimes) : usefulTimes;
  }
}

import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig as D } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { Skeleton } from '../../engine/Skeleton';
import { nameItem } from '../../items/names';
import { itemRow } from '../../items/itemRow';
import { CharData } from '../../player/CharData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { SkeletonTemplet } from '../../ui/framework/SkeletonTemplet';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showPrice, showSource } from '../../ui/widgets/costLine';
import { LEVIES, type Levy } from './levyRules';
import { TaxesLogic } from './TaxesLogic';

const HELP_TEXT = 9900030;
const LEVY_TEXT = 702046;
const FREE_AGAIN_IN_TEXT = 702183;
const LEFT_TEXT = 105346;
/** Id of the animated figure beside the levies. */
const COLLECTOR = 3015;
/** Both kinds of levies: of food and of silver. */
const KINDS = Object.keys(LEVIES) as Levy[];
const LABEL_SIZE = 0.8;

/**
 * Dialog of the tax office, where the player collects food and silver: a few times a day for free, then for gold. A tap
 * sends the request (`onLevy`), and the reply calls `onLevied`.
 */
export class Taxes extends QF_Dialog<'Taxes/Taxes'> {
  private collector: Skeleton | null = null;

  constructor() {
    super('Taxes/Taxes');
    KINDS.forEach((kind, i) => {
      const part = this.part(i);
      nameItem(part.getChild('text_name'), itemRow(LEVIES[kind].item)!);
      part.getChild('btn_ok').onClick(this, this.onLevy, [kind]);
    });
  }

  private part(index: number) {
    return this.view.getChild(`com_item_${index as 0 | 1}`);
  }

  /** Opens with the last known levies, and requests the present ones. */
  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.on(E.TAXES_UPDATE, this, this.onLevied);
    GameEventManager.on(E.TAXESINFO_UPDATE, this, this.update);
    GameEventManager.on(E.PROPERTYS_LOGIC_UPDATE, this, this.update);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    GameEventManager.on(E.SKELETON_TEMPLET_COMPLETE, this, this.showCollector);
    this.showCollector();
    TaxesLogic.sendGetInfo();
    this.update();
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Shows the figure beside the levies as soon as it has loaded. */
  private showCollector(): void {
    if (this.collector) return;
    this.collector = SkeletonTemplet.inst.createSkeleton(COLLECTOR);
    if (!this.collector) return;
    this.view.getChild('gra_hero').node.addChild(this.collector);
    this.collector.play(0, true);
  }

  override onHide(): void {
    super.onHide();
    this.collector?.destroy();
    this.collector = null;
  }

  /** Shows both levies, and the chance that the next one yields a multiple of the normal amount. */
  private update(): void {
    const { view } = this;
    const { data } = TaxesLogic;
    view.getChild('text_2').text = TemplateReader.getLanguageById(data.nLanguageID);
    view.getChild('text_num').text = `${Math.floor((100 * data.nCurPoint) / TaxesLogic.TAXES_MAX_POINT)}%`;
    KINDS.forEach((kind, index) => this.drawLevy(kind, index));
    this.updateTime();
  }

  /** Shows what a levy yields, how many the player has left today, and the price if none of them is free. */
  private drawLevy(kind: Levy, index: number): void {
    const { data } = TaxesLogic;
    const part = this.part(index);
    const { item: resource } = LEVIES[kind];
    const freeLevies = data.getFreeValue(kind);
    const paidLevies = data.getValue(kind);
    part.setPage('c_free', !freeLevies);
    part.getChild('text_value').text = freeLevies
      ? TemplateReader.getLanguageById2(Text.FREE_LEFT, freeLevies)
      : TemplateReader.getLanguageById2(LEFT_TEXT, paidLevies);
    const yields = `${ComSlot.ITEM}:${resource}:${TaxesLogic.getTaxesValue(resource)}`;
    ComSlot.setComSlot(part.getChild('com_icon1'), yields);

    // Free levies are used first.
    const price = part.getChild('com_money');
    price.visible = !freeLevies;
    showPrice(price, `${ComSlot.ITEM}:${D.RESOURCE_ID_GOLD}:${data.getCost(kind)}`);
    const button = part.getChild('btn_ok');
    const levyText = TemplateReader.getLanguageById(LEVY_TEXT);
    button.enabled = freeLevies + paidLevies > 0;
    button.title = freeLevies ? TemplateReader.getLanguageById2(Text.FREE_COUNT, levyText) : levyText;
    button.showRedPoint(freeLevies > 0);
  }

  /** Shows when free levies are available again. */
  private updateTime(): void {
    const secondsLeft = Math.max(Math.ceil(TaxesLogic.data.nestResetTime - CharData.getCurServerTime()), 0);
    this.view.getChild('text_refresh').text = TemplateReader.getLanguageById2(
      FREE_AGAIN_IN_TEXT,
      ComFunConfig.frameTime(secondsLeft),
    );
  }

  /** Levies a resource. If the player lacks the gold for it, shows where to get gold. */
  private onLevy(kind: Levy): void {
    const { data } = TaxesLogic;
    const price = data.getFreeValue(kind) ? 0 : data.getCost(kind);
    if (CharData.getResValue(D.RESOURCE_ID_GOLD) < price) showSource(`${ComSlot.ITEM}:${D.RESOURCE_ID_GOLD}:${price}`);
    else TaxesLogic.sendLevySilver(kind);
  }

  /**
   * Called after a levy: a text rises with its usual yield, and with `crit`, the factor by which this yield was
   * multiplied.
   */
  private onLevied({ type, value: awards, crit: factor }: { type: string; value: string; crit: number }): void {
    const part = this.part(Math.max(KINDS.indexOf(type as Levy), 0));
    const start = part.getChild('com_icon1').localToStage(0, 0);
    const scale = LABEL_SIZE * this.view.scaleX;
    for (const award of splitList(awards)) {
      const resource = resourceOf(award);
      CommonLabelController.addController({
        strConName: 'com_iconratelabel',
        strTxName: 'up_taxes',
        x: start.x,
        y: start.y,
        parent: this,
        scaleX: scale,
        scaleY: scale,
        mapParam: {
          itemURL: ComFunConfig.getIconUrl(resource),
          itemValue: ComFunConfig.frameValue(TaxesLogic.getTaxesValue(resource)),
          rate: factor,
        },
      });
    }
    this.update();
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }
}

/** Item id of the resource in an award, which has the form "levy:amount". */
function resourceOf(award: string): number {
  const kind: Levy = award.startsWith('lfood') ? 'lfood' : 'lmoney';
  return LEVIES[kind].item;
}

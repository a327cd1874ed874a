import { ComFunConfig } from '../../../core/ComFunConfig';
import { canPay, costCount } from '../../../core/costs';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { prompt } from '../../../core/prompt';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { ActivityLogic } from '../../../activity/ActivityLogic';
import { CharData } from '../../../player/CharData';
import { showSource } from '../../../ui/widgets/costLine';
import { HeroData } from '../../heroes/HeroData';
import type { HeroShareUIData } from './detailRecords';

const LEFT_TEXT = 601564;
const TIMES_LEFT_TEXT = 601567;
const BUY_TEXT = 601577;
const TOO_FEW_TEXT = 601578;
const USED_UP_TEXT = 601580;
const SOLD_OUT_TEXT = 601586;
const ENOUGH_COLOR = '#CDEBF2';
const OPTIONS = [1, 2, 3] as const;
const LIMITED_OPTION = 3;

/**
 * An offer of the activity that sells souls of a hero: three amounts (`item…`) with their prices (`cost…`). The third
 * can be bought only `time3` times; 0 means no limit.
 */
type OfferRow = Record<
  'id' | 'hero' | 'time3' | 'limitetime' | `cost${1 | 2 | 3}` | `item${1 | 2 | 3}`,
  string | number
>;

/** Sells the souls of a hero (items that raise his star) next to his picture. */
export class SoulOffers {
  private record: HeroShareUIData | null = null;

  constructor(private readonly view: UiOf<'Hero3/HeroViewInfoPopup'>) {
    for (const option of OPTIONS)
      view.getChild(`btn_buy${option}`).getChild('btn_ok').onClick(this, this.buy, [option]);
  }

  show(record: HeroShareUIData): void {
    this.record = record;
    this.view.setPage('activity', record.activity);
    this.draw();
  }

  private findOffer(): { row: OfferRow; left: number; bought: number } | null {
    const activity = this.record?.activity ? ActivityLogic.inst.getData(this.record.activityId) : null;
    const row =
      activity &&
      (TemplateReader.getTemplateById(activity.getTemplateName().split(',')[0], this.record!.gatherHeroId) as
        | OfferRow
        | undefined);
    if (!row) return null;
    const id = Number(row.id);
    return { row, left: activity.mapItem.get(id)?.leftNum ?? 0, bought: Math.max(activity.mapOtherInfo[id] ?? 0, 0) };
  }

  draw(): void {
    const offer = this.findOffer();
    if (!offer) return;
    const { view } = this;
    const { row, left, bought } = offer;
    for (const option of OPTIONS) {
      const button = view.getChild(`btn_buy${option}`);
      const cost = String(row[`cost${option}`]);
      button.getChild('lod_icon').url = ResConfig.getUItemIconUrl(cost.split(':')[1]);
      button.getChild('btn_ok').title = TemplateReader.getLanguageById(BUY_TEXT, costCount(row[`item${option}`]));
      button.getChild('text_cost').text = ComFunConfig.frameValue(costCount(cost));
      button.getChild('text_cost').color = canPay(cost) ? ENOUGH_COLOR : GameDataConfig.RGB_C_JINGSHIHONGColor;
    }
    const limited = view.getChild('btn_buy3');
    limited.setPage('limited', Number(row.time3) > 0);
    limited.getChild('text_limted').text = TemplateReader.getLanguageById(TIMES_LEFT_TEXT, Number(row.time3) - bought);
    const hero = Number(row.hero);
    const needed = HeroData.getNeedSoulNum(hero);
    const bar = view.getChild('bar_own');
    bar.max = needed;
    bar.value = CharData.getResValue(Number(TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.needSoul));
    bar.text = `${bar.value}/${needed}`;
    view.setPage('c_show', needed === 0 ? 2 : HeroData.getHeroAttributes(hero) ? 1 : 0);
    view.getChild('text_limited').text = TemplateReader.getLanguageById(LEFT_TEXT, [
      left || `[color=${GameDataConfig.RGB_C_JINGSHIHONGColor}]0[/color]`,
      row.limitetime,
    ]);
  }

  private buy(option: 1 | 2 | 3): void {
    const offer = this.findOffer();
    if (!offer) return;
    const { row, left, bought } = offer;
    const cost = String(row[`cost${option}`]);
    if (left <= 0) prompt(SOLD_OUT_TEXT);
    else if (costCount(row[`item${option}`]) > left) prompt(TOO_FEW_TEXT);
    else if (option === LIMITED_OPTION && Number(row.time3) > 0 && bought >= Number(row.time3)) prompt(USED_UP_TEXT);
    else if (!canPay(cost)) showSource(cost);
    else {
      ActivityLogic.Activity_GatherHero_BuyTimes = option;
      ActivityLogic.sendGetReward(this.record!.activityId, Number(`${row.id}${option}`), String(row[`item${option}`]));
    }
  }
}

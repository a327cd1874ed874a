import { isLimitedHeroInSenior } from '../recruit/limitedHero';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ComFunConfig } from '../core/ComFunConfig';
import { isOpen } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { TemplateReader, type RowOf } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { Skeleton } from '../engine/Skeleton';
import type { UiOf } from '../engine/ui/UiComponent';
import { itemRow } from '../items/itemRow';
import { CharData } from '../player/CharData';
import { PubLogic } from '../recruit/PubLogic';
import { ComSlot } from '../ui/widgets/ComSlot';
import { CommonGiftDetailLogic } from './CommonGiftDetailLogic';

type GiftRow = RowOf<typeof TemplateReader.PAY_GIFT>;

/** Placeholder in tables for the hero or troop type that the tavern (where heroes are recruited) features. */
const FEATURED = 'pub';
const FIRST_HERO = 1023;
const FIRST_TROOP = 109;
const NOT_OPEN = 6;
const TROOP_POOL = 7;
const BEST_GRADE = 6;

/** What the info button of a page shows: uses of the gift's items, an equipment suit, or a hero or troop type. */
enum Details {
  GIFT,
  SUIT,
  UNIT,
}

/** Pages of pictures and texts that advertise the content of a gift. */
export class GiftShowcase {
  m_nPubShowHeroID = FIRST_HERO;
  m_nPubShowArmyID = FIRST_TROOP;
  private gift: GiftRow | null = null;
  private m_aryLod: string[][] = [];
  private page = 0;
  private readonly figure = new Skeleton();

  constructor(private readonly view: UiOf<'PayGift/PayGift.com_show'>) {
    const holder = view.getChild('lod_spine');
    holder.node.addChild(this.figure);
    this.figure.position.set(holder.width / 2, holder.height);
    view.getChild('btn_left').onClick(this, () => this.turnTo(this.page - 1));
    view.getChild('btn_right').onClick(this, () => this.turnTo(this.page + 1));
    view.getChild('btn_info').onClick(this, () => this.info?.());
  }

  /**
   * Chooses the hero and the troop type that are shown for the placeholder `FEATURED`. Called each time the window
   * opens.
   */
  chooseFeatured(): void {
    const ofEvent = isLimitedHeroInSenior() ? ActivityLogic.getActivityGodRecruitHeroID() : 0;
    this.m_nPubShowHeroID = ofEvent || PubLogic.inst.m_randomHero || FIRST_HERO;
    const troop = ActivityLogic.getActivityTimelimitRecruitArmyID() || ActivityLogic.getActivityGodRecruitArmyID();
    if (!troop && !PubLogic.inst.m_randomArmy) {
      const best = PubLogic.getArmyFromKaku(TROOP_POOL, BEST_GRADE);
      PubLogic.inst.m_randomArmy = best[Math.floor(Math.random() * best.length)] ?? 0;
    }
    this.m_nPubShowArmyID = troop || PubLogic.inst.m_randomArmy || FIRST_TROOP;
  }

  show(gift: GiftRow): void {
    this.gift = gift;
    this.m_aryLod = splitList(gift.lod).map((entry) => entry.split(':'));
    this.turnTo(0);
  }

  /**
   * Page of a controller for this gift, from the column `c_controller` of its table row; 0 if the column does not name
   * the controller.
   */
  private pageOf(controller: string): number {
    const pages = splitList(this.gift?.c_controller).map((entry) => entry.split(':'));
    return Number(pages.find(([name]) => name === controller)?.[1] ?? 0);
  }

  private turnTo(page: number): void {
    const last = Math.max(0, this.m_aryLod.length - 1);
    this.page = Math.min(Math.max(page, 0), last);
    const hasBefore = this.page > 0;
    const hasNext = this.page < last;
    const { view } = this;
    view.setPage('c_see', hasBefore ? (hasNext ? 2 : 1) : hasNext ? 3 : 0);
    view.setPage('c_type', this.pageOf('c_type'));
    view.setPage('c_info', this.info ? this.pageOf('c_info') : 0);
    view.getChild('lod_item').url = '';
    view.getChild('btn_slot').visible = false;
    this.figure.visible = false;
    const [kind, argument] = this.m_aryLod[this.page] ?? [];
    this.drawPicture(kind, argument);
    this.drawTexts();
  }

  private drawPicture(kind: string | undefined, argument: string): void {
    const { view } = this;
    switch (kind) {
      case 'hero':
        this.showFigure(ResConfig.getHeroSpineAni(this.heroOf(argument)), isOpen(FunctionManageIdx.HERO_LV));
        break;
      case 'army':
        this.showFigure(ResConfig.getHeroSpineAni(this.troopOf(argument)), isOpen(FunctionManageIdx.HOME_CAMP));
        break;
      case 'item':
        view.getChild('btn_slot').visible = true;
        ComSlot.setComSlot(view.getChild('btn_slot'), `${GameDataConfig.COST_TYPE_ITEM}:${argument}:-1`);
        break;
      case 'ani':
        view.getChild('lod_item').url = `ui://UIAni/${argument}`;
        break;
      case 'horse': {
        const beast = TemplateReader.getTemplateById(TemplateReader.HORSE, CharData.mount.Sel);
        if (beast && isOpen(FunctionManageIdx.TEMPLE_GODBEAST))
          view.getChild('lod_item').url = ResConfig.getHorseImgUrl(beast.avatar);
        else view.setPage('c_type', NOT_OPEN);
        break;
      }
      case 'spine':
        this.showFigure(ResConfig.getSpineAni(argument), true);
    }
  }

  private showFigure(url: string, isKnown: boolean): void {
    if (!isKnown) {
      this.view.setPage('c_type', NOT_OPEN);
      return;
    }
    const shown = this.m_aryLod[this.page];
    const loaded = () => {
      // If the player has selected another gift or page during the load, do not show this figure.
      if (shown !== this.m_aryLod[this.page]) return;
      this.figure.visible = true;
      this.figure.play(0, true);
    };
    this.figure.load(url, Callback.of(null, loaded));
  }

  private heroOf = (argument: string) => (argument === FEATURED ? this.m_nPubShowHeroID : Number(argument));
  private troopOf = (argument: string) => (argument === FEATURED ? this.m_nPubShowArmyID : Number(argument));

  private drawTexts(): void {
    const grade = this.view.getChild('lod_quilty');
    grade.url = '';
    const texts = { name: '', title: '' };
    const pages = splitList(this.gift?.ui_text, ';');
    for (const entry of splitList(pages[Math.min(this.page, pages.length - 1)])) {
      const [target, kind, argument, text] = entry.split(':');
      const [value, quality] = this.valueOf(kind, argument);
      if (quality) ComFunConfig.getzZICON(grade, quality);
      if (target === 'name' || target === 'title')
        texts[target] = value === null ? '' : ComFunConfig.formate(text, value);
    }
    this.view.getChild('text_name').text = texts.name;
    this.view.getChild('text_title').text = texts.title;
  }

  /**
   * Value to insert into a text of the page, and the quality if the value is the name of a hero or troop type. The
   * value is null if the tables lack that hero or troop type.
   */
  private valueOf(kind: string, argument: string): [value: string | null, quality?: number] {
    const T = TemplateReader;
    switch (kind) {
      case '1':
        return [this.gift?.zlup ?? ''];
      case '2': {
        const hero = T.getTemplateById(T.HERO, this.heroOf(argument));
        return [hero?.name ?? null, hero?.potential];
      }
      case '3': {
        const troop = T.getTemplateById(T.ARMY, this.troopOf(argument));
        return [troop?.name ?? null, troop?.quality];
      }
      case '4':
        return [T.getTemplateById(T.HORSE, argument)?.name ?? ''];
      case '5':
        return [itemRow(argument)?.name ?? ''];
      default:
        return [''];
    }
  }

  /** Function that opens the details of the current page; null if there are none. */
  private get info(): (() => void) | null {
    const [kind, argument] = this.m_aryLod[this.page] ?? [];
    const { rewards = '', info = '' } = this.gift ?? {};
    const details = Number(info.split(':')[1] ?? 0);
    if (details === Details.GIFT) return hasDetail(rewards) ? () => showGiftDetail(rewards) : null;
    if (details === Details.SUIT && kind === 'item') return () => showSuit(argument);
    if (details === Details.UNIT && kind === 'hero')
      return () => openPanel(PanelManageIdx.HERO_SHARE, { id: this.heroOf(argument), shareType: 1, isMax: true });
    if (details === Details.UNIT && kind === 'army')
      return () => openPanel(PanelManageIdx.CAMP_SHARE, { id: this.troopOf(argument), isPreview: true });
    return null;
  }
}

const hasDetail = (rewards: string) => CommonGiftDetailLogic.inst.getInitData(rewards).length > 0;

export function showGiftDetail(rewards: string): void {
  const itemTypeArr = CommonGiftDetailLogic.inst.getInitData(rewards);
  if (itemTypeArr.length) openPanel(PanelManageIdx.COMMON_GIFT_DETAIL, { itemTypeArr });
}

/**
 * Shows the equipment suit to which the first item of a choice box (an item whose content the player chooses) belongs.
 */
function showSuit(box: string): void {
  const first = splitList(TemplateReader.getTemplateById(TemplateReader.CHOOSE_BOX, box)?.item)[0];
  const id = Number(first?.split(':')[1]);
  const suitInfo = TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, Math.floor(id / 10) % 100);
  const quality = itemRow(id)?.quality ?? 0;
  if (suitInfo) openPanel(PanelManageIdx.SMITHY_SUITPROPERTY_WND, { suitInfo, quality });
}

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
import { clamp } from '../engine/clamp';
import type { UiOf } from '../engine/ui/UiComponent';
import { itemRow } from '../items/itemRow';
import { CharData } from '../player/CharData';
import { PubLogic } from '../recruit/PubLogic';
import { ComSlot } from '../ui/widgets/ComSlot';
import { CommonGiftDetailLogic } from './CommonGiftDetailLogic';

export type GiftRow = RowOf<typeof TemplateReader.PAY_GIFT>;

/** Placeholder in tables for the hero or troop type that the tavern (where heroes are recruited) features. */
const FEATURED = 'pub';
const DEFAULT_HERO = 1023;
const DEFAULT_TROOP = 109;
/** Page of the controller "c_type" if the player has not unlocked the advertised feature. */
const NOT_UNLOCKED_PAGE = 6;
/** Pool of the troop types that the tavern's best draw can bring. */
const TROOP_POOL = 7;
const BEST_GRADE = 6;

/** Pages of the controller "c_see": the arrows to other pages. */
enum Arrows {
  NONE,
  LEFT,
  BOTH,
  RIGHT,
}

/** Page of the controller "c_info" without the info button. */
const WITHOUT_INFO = 0;

/** What is inserted into the text of a page. */
enum Inserted {
  AMOUNT = '1',
  HERO_NAME = '2',
  TROOP_NAME = '3',
  BEAST_NAME = '4',
  ITEM_NAME = '5',
}

/** What the info button of a page shows: uses of the gift's items, an equipment suit, or a hero or troop type. */
enum Details {
  GIFT,
  SUIT,
  UNIT,
}

/**
 * Pages that advertise the content of a gift. Each page has a picture, such as a hero or an item, with a name and a title. Some
 * pages have an info button, which opens details. The gift's table row describes the pages:
 * - `lod`: the pictures, "hero:pub,item:20121";
 * - `ui_text`: the names and titles;
 * - `c_controller`: the layout;
 * - `info`: what the info button shows.
 *
 * `TriggerGift` calls `chooseFeatured` when its window opens, and `show` when the player selects a gift.
 */
export class GiftShowcase {
  /** Hero and troop type that are shown for the placeholder `FEATURED`. */
  m_nPubShowHeroID = DEFAULT_HERO;
  m_nPubShowArmyID = DEFAULT_TROOP;
  private gift: GiftRow | null = null;
  /** Pictures of the pages, each with its kind and an argument, such as the id of a hero. */
  private m_aryLod: string[][] = [];
  /** Index of the current page in `m_aryLod`. */
  private page = 0;
  private readonly figure = new Skeleton();

  constructor(private readonly view: UiOf<'PayGift/PayGift.com_show'>) {
    const holder = view.getChild('lod_spine');
    holder.node.addChild(this.figure);
    this.figure.position.set(holder.width / 2, holder.height);
    view.getChild('btn_left').onClick(this, () => this.showPage(this.page - 1));
    view.getChild('btn_right').onClick(this, () => this.showPage(this.page + 1));
    view.getChild('btn_info').onClick(this, () => this.openDetails?.());
  }

  /**
   * Chooses the hero and the troop type that are shown for the placeholder `FEATURED`: those of recruitment events,
   * otherwise those that the tavern shows. Called each time the window opens.
   */
  chooseFeatured(): void {
    const tavern = PubLogic.inst;
    const eventHero = isLimitedHeroInSenior() ? ActivityLogic.getActivityGodRecruitHeroID() : 0;
    this.m_nPubShowHeroID = eventHero || tavern.m_randomHero || DEFAULT_HERO;
    const eventTroop = ActivityLogic.getActivityTimelimitRecruitArmyID() || ActivityLogic.getActivityGodRecruitArmyID();
    this.m_nPubShowArmyID = eventTroop || troopOfTavern() || DEFAULT_TROOP;
  }

  /** Shows the first page of a gift. The column `lod` lists the pictures of the pages: "hero:pub,item:20121". */
  show(gift: GiftRow): void {
    this.gift = gift;
    this.m_aryLod = splitList(gift.lod).map((picture) => picture.split(':'));
    this.showPage(0);
  }

  /**
   * Page of a controller for this gift, from the column `c_controller` ("controller:page,…") of its table row; 0 if the
   * column does not name the controller.
   */
  private pageInTable(controller: string): number {
    const pages = splitList(this.gift?.c_controller).map((entry) => entry.split(':'));
    return Number(pages.find(([name]) => name === controller)?.[1] ?? 0);
  }

  /** Shows a page of the gift: its picture, texts and buttons. A page without details has no info button. */
  private showPage(page: number): void {
    const { view, m_aryLod: pictures } = this;
    const lastPage = Math.max(0, pictures.length - 1);
    this.page = clamp(page, 0, lastPage);
    view.setPage('c_see', this.arrows);
    // The layout and the look of the info button are set in the gift's table row.
    view.setPage('c_type', this.pageInTable('c_type'));
    const hasDetails = !!this.openDetails;
    view.setPage('c_info', hasDetails ? this.pageInTable('c_info') : WITHOUT_INFO);
    this.drawPicture();
    this.drawTexts();
  }

  private get arrows(): Arrows {
    const hasPrevious = this.page > 0;
    const hasNext = this.page < this.m_aryLod.length - 1;
    if (hasPrevious && hasNext) return Arrows.BOTH;
    if (hasPrevious) return Arrows.LEFT;
    return hasNext ? Arrows.RIGHT : Arrows.NONE;
  }

  /**
   * Shows the hero, troop type, item or other picture of the current page. If the player has not unlocked the feature to
   * which it belongs, a notice takes its place.
   */
  private drawPicture(): void {
    const { view } = this;
    view.getChild('lod_item').url = '';
    view.getChild('btn_slot').visible = false;
    this.figure.visible = false;
    const [kind, argument] = this.m_aryLod[this.page] ?? [];
    switch (kind) {
      case 'hero':
        this.showFigure(ResConfig.getHeroSpineAni(this.heroIdOf(argument)), isOpen(FunctionManageIdx.HERO_LV));
        break;
      case 'army':
        this.showFigure(ResConfig.getHeroSpineAni(this.troopIdOf(argument)), isOpen(FunctionManageIdx.HOME_CAMP));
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
        else view.setPage('c_type', NOT_UNLOCKED_PAGE);
        break;
      }
      case 'spine':
        this.showFigure(ResConfig.getSpineAni(argument), true);
    }
  }

  /** Plays the animation of a figure, or says that the player has not unlocked the feature to which it belongs. */
  private showFigure(url: string, isUnlocked: boolean): void {
    if (!isUnlocked) {
      this.view.setPage('c_type', NOT_UNLOCKED_PAGE);
      return;
    }
    const picture = this.m_aryLod[this.page];
    const onLoaded = () => {
      const hasPageChanged = picture !== this.m_aryLod[this.page];
      if (hasPageChanged) return;
      this.figure.visible = true;
      this.figure.play(0, true);
    };
    this.figure.load(url, Callback.of(null, onLoaded));
  }

  private heroIdOf = (argument: string) => (argument === FEATURED ? this.m_nPubShowHeroID : Number(argument));
  private troopIdOf = (argument: string) => (argument === FEATURED ? this.m_nPubShowArmyID : Number(argument));

  /** Writes the name and title of the current page, and shows the grade of its hero or troop type. */
  private drawTexts(): void {
    const grade = this.view.getChild('lod_quilty');
    grade.url = '';
    const texts = { name: '', title: '' };
    for (const { target, kind, argument, text } of this.textsOfPage()) {
      const [value, quality] = this.valueOf(kind, argument);
      if (quality) ComFunConfig.getzZICON(grade, quality);
      const isUnitUnknown = value === null;
      if (target === 'name' || target === 'title')
        texts[target] = isUnitUnknown ? '' : ComFunConfig.formate(text, value);
    }
    this.view.getChild('text_name').text = texts.name;
    this.view.getChild('text_title').text = texts.title;
  }

  /** Reads the column `ui_text`: "name:kind:argument:text,title:kind:argument:text;…", with ";" between the pages. */
  private textsOfPage(): { target: string; kind: string; argument: string; text: string }[] {
    const pages = splitList(this.gift?.ui_text, ';');
    return splitList(pages[Math.min(this.page, pages.length - 1)]).map((entry) => {
      const [target, kind, argument, text] = entry.split(':');
      return { target, kind, argument, text };
    });
  }

  /**
   * Value to insert into a text of the page, and the quality if the value is the name of a hero or troop type. Null if
   * the tables lack that hero or troop type: the whole text is then left out.
   */
  private valueOf(kind: string, argument: string): [value: string | null, quality?: number] {
    const T = TemplateReader;
    switch (kind) {
      case Inserted.AMOUNT:
        return [this.gift?.zlup ?? ''];
      case Inserted.HERO_NAME: {
        const hero = T.getTemplateById(T.HERO, this.heroIdOf(argument));
        return [hero?.name ?? null, hero?.potential];
      }
      case Inserted.TROOP_NAME: {
        const troop = T.getTemplateById(T.ARMY, this.troopIdOf(argument));
        return [troop?.name ?? null, troop?.quality];
      }
      case Inserted.BEAST_NAME:
        return [T.getTemplateById(T.HORSE, argument)?.name ?? ''];
      case Inserted.ITEM_NAME:
        return [itemRow(argument)?.name ?? ''];
      default:
        return [''];
    }
  }

  /**
   * Function that opens the details of the current page; null if there are none. The second number in the column `info`
   * ("0:2") says which details the gift has.
   */
  private get openDetails(): (() => void) | null {
    const [kind, argument] = this.m_aryLod[this.page] ?? [];
    const { rewards = '', info = '' } = this.gift ?? {};
    const details = Number(info.split(':')[1] ?? 0);
    if (details === Details.GIFT) return hasGiftDetail(rewards) ? () => showGiftDetail(rewards) : null;
    if (details === Details.SUIT && kind === 'item') return () => showSuit(argument);
    if (details === Details.UNIT && kind === 'hero')
      return () => openPanel(PanelManageIdx.HERO_SHARE, { id: this.heroIdOf(argument), shareType: 1, isMax: true });
    if (details === Details.UNIT && kind === 'army')
      return () => openPanel(PanelManageIdx.CAMP_SHARE, { id: this.troopIdOf(argument), isPreview: true });
    return null;
  }
}

const hasGiftDetail = (rewards: string) => CommonGiftDetailLogic.inst.getInitData(rewards).length > 0;

/** Opens the window that explains what the rewards of a gift can be used for, if there is anything to explain. */
export function showGiftDetail(rewards: string): void {
  const itemTypeArr = CommonGiftDetailLogic.inst.getInitData(rewards);
  if (itemTypeArr.length) openPanel(PanelManageIdx.COMMON_GIFT_DETAIL, { itemTypeArr });
}

/**
 * Shows the equipment suit to which the first item of a choice box (an item whose content the player chooses) belongs.
 */
function showSuit(box: string): void {
  const [firstItem] = splitList(TemplateReader.getTemplateById(TemplateReader.CHOOSE_BOX, box)?.item);
  const itemId = Number(firstItem?.split(':')[1]);
  // The two digits before the last one in the id of equipment are the number of its suit.
  const suitNumber = Math.floor(itemId / 10) % 100;
  const suitInfo = TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, suitNumber);
  const quality = itemRow(itemId)?.quality ?? 0;
  if (suitInfo) openPanel(PanelManageIdx.SMITHY_SUITPROPERTY_WND, { suitInfo, quality });
}

/** The troop type that the tavern shows. Chooses it now if the player has not been there yet. */
function troopOfTavern(): number {
  const tavern = PubLogic.inst;
  if (!tavern.m_randomArmy) {
    const bestTroops = PubLogic.getArmyFromKaku(TROOP_POOL, BEST_GRADE);
    tavern.m_randomArmy = bestTroops[Math.floor(Math.random() * bestTroops.length)] ?? 0;
  }
  return tavern.m_randomArmy;
}

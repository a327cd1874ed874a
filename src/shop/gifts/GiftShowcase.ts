import { ComFunConfig } from '../../core/ComFunConfig';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { Skeleton } from '../../engine/Skeleton';
import { clamp } from '../../engine/clamp';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showGiftDetail, showSuit, hasGiftDetail } from './giftDetails';
import { heroOfTavern, troopOfTavern, unitIdOf } from './featuredUnits';
import { textsOfPage } from './showcaseTexts';

export type GiftRow = RowOf<typeof TemplateReader.PAY_GIFT>;

/** Page of the controller "c_type" if the player has not unlocked the advertised feature. */
const NOT_UNLOCKED_PAGE = 6;

/** Pages of the controller "c_see": the arrows to other pages. */
enum Arrows {
  NONE,
  LEFT,
  BOTH,
  RIGHT,
}

/** Page of the controller "c_info" without the info button. */
const WITHOUT_INFO = 0;

/** What the info button of a page shows: uses of the gift's items, an equipment suit, or a hero or troop type. */
enum Details {
  GIFT,
  SUIT,
  UNIT,
}

/**
 * Pages that advertise the content of a gift. Each page has a picture, such as a hero or an item, with a name and a
 * title. Some pages have an info button, which opens details. The gift's table row describes the pages:
 * - `lod`: the pictures, "hero:pub,item:20121", each with its kind and an id. "pub" instead of an id means the hero or
 *   troop type that the tavern shows;
 * - `ui_text`: the names and titles;
 * - `c_controller`: the layout;
 * - `info`: what the info button shows.
 *
 * `TriggerGift` calls `chooseFeatured` when its window opens, and `show` when the player selects a gift.
 */
export class GiftShowcase {
  /** Hero and troop type that the tavern shows, for gifts that advertise them. */
  m_nPubShowHeroID = 0;
  m_nPubShowArmyID = 0;
  /** The advertised gift, set by `show`. */
  private gift!: GiftRow;
  /** Pictures of the pages, each with its kind and an id. */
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
    view.getChild('btn_info').onClick(this, () => {
      const openDetails = this.detailsOpener();
      openDetails?.();
    });
  }

  /** Remembers the hero and the troop type of the tavern. Called each time the window opens. */
  chooseFeatured(): void {
    this.m_nPubShowHeroID = heroOfTavern();
    this.m_nPubShowArmyID = troopOfTavern();
  }

  /** Shows the first page of a gift. */
  show(gift: GiftRow): void {
    this.gift = gift;
    this.m_aryLod = splitList(gift.lod).map((picture) => picture.split(':'));
    this.showPage(0);
  }

  /** Shows a page of the gift: its picture, texts and buttons. A page without details has no info button. */
  private showPage(page: number): void {
    const { view, m_aryLod: pictures } = this;
    const lastPage = Math.max(0, pictures.length - 1);
    this.page = clamp(page, 0, lastPage);
    view.setPage('c_see', this.arrows);
    // The layout and the look of the info button are set in the gift's table row. If the player has not unlocked the
    // feature to which the picture belongs, a notice takes the place of the picture.
    const isUnlocked = isFeatureOpen(this.picture.kind);
    view.setPage('c_type', isUnlocked ? this.pageInTable('c_type') : NOT_UNLOCKED_PAGE);
    const hasDetails = !!this.detailsOpener();
    view.setPage('c_info', hasDetails ? this.pageInTable('c_info') : WITHOUT_INFO);

    // Remove the picture of the page before.
    view.getChild('lod_item').url = '';
    view.getChild('btn_slot').visible = false;
    this.figure.visible = false;
    if (isUnlocked) this.drawPicture();
    this.drawTexts();
  }

  /** Picture of the current page: its kind, and the id of what it shows. */
  private get picture(): { kind?: string; id: string } {
    const [kind, id] = this.m_aryLod[this.page] ?? [];
    return { kind, id };
  }

  /** Page of a controller, as the column `c_controller` says: "controller:page,…". */
  private pageInTable(controller: string): number {
    const pages = splitList(this.gift.c_controller).map((entry) => entry.split(':'));
    return Number(pages.find(([name]) => name === controller)?.[1] ?? 0);
  }

  private get arrows(): Arrows {
    const hasPrevious = this.page > 0;
    const hasNext = this.page < this.m_aryLod.length - 1;
    if (hasPrevious && hasNext) return Arrows.BOTH;
    if (hasPrevious) return Arrows.LEFT;
    return hasNext ? Arrows.RIGHT : Arrows.NONE;
  }

  /** Shows the hero, troop type, item or other picture of the current page. */
  private drawPicture(): void {
    const { view } = this;
    const { kind, id } = this.picture;
    switch (kind) {
      case 'hero':
        this.showFigure(ResConfig.getHeroSpineAni(this.heroIdOf(id)));
        break;
      case 'army':
        this.showFigure(ResConfig.getHeroSpineAni(this.troopIdOf(id)));
        break;
      case 'item':
        view.getChild('btn_slot').visible = true;
        ComSlot.setComSlot(view.getChild('btn_slot'), `${GameDataConfig.COST_TYPE_ITEM}:${id}:-1`);
        break;
      case 'ani':
        view.getChild('lod_item').url = `ui://UIAni/${id}`;
        break;
      case 'horse':
        view.getChild('lod_item').url = ResConfig.getHorseImgUrl(ownBeast()!.avatar);
        break;
      case 'spine':
        this.showFigure(ResConfig.getSpineAni(id));
    }
  }

  /** Plays the animation of a figure as soon as it is loaded. */
  private showFigure(url: string): void {
    const picture = this.m_aryLod[this.page];
    const onLoaded = () => {
      const hasPageChanged = picture !== this.m_aryLod[this.page];
      if (hasPageChanged) return;
      this.figure.visible = true;
      this.figure.play(0, true);
    };
    this.figure.load(url, Callback.of(null, onLoaded));
  }

  private heroIdOf = (id: string) => unitIdOf(id, this.m_nPubShowHeroID);
  private troopIdOf = (id: string) => unitIdOf(id, this.m_nPubShowArmyID);

  /** Writes the name and title of the current page, and shows the grade of its hero or troop type. */
  private drawTexts(): void {
    const featured = { hero: this.m_nPubShowHeroID, troop: this.m_nPubShowArmyID };
    const { name, title, grade } = textsOfPage(this.gift, this.page, featured);
    const gradeIcon = this.view.getChild('lod_quilty');
    gradeIcon.url = '';
    if (grade) ComFunConfig.getzZICON(gradeIcon, grade);
    this.view.getChild('text_name').text = name;
    this.view.getChild('text_title').text = title;
  }

  /**
   * Returns the function that opens the details of the current page; null if there are none. The second number in the
   * column `info` ("0:2") says which details the gift has. The first number is not used.
   */
  private detailsOpener(): (() => void) | null {
    const { kind, id } = this.picture;
    const { rewards, info } = this.gift;
    const details = Number(info.split(':')[1] ?? 0);
    if (details === Details.GIFT) return hasGiftDetail(rewards) ? () => showGiftDetail(rewards) : null;
    if (details === Details.SUIT && kind === 'item') return () => showSuit(id);
    if (details === Details.UNIT && kind === 'hero')
      return () => openPanel(PanelManageIdx.HERO_SHARE, { id: this.heroIdOf(id), isMax: true });
    if (details === Details.UNIT && kind === 'army')
      return () => openPanel(PanelManageIdx.CAMP_SHARE, { id: this.troopIdOf(id), isPreview: true });
    return null;
  }
}

/** Whether the player has unlocked the feature to which a kind of picture belongs. */
function isFeatureOpen(kind: string | undefined): boolean {
  if (kind === 'hero') return isOpen(FunctionManageIdx.HERO_LV);
  if (kind === 'army') return isOpen(FunctionManageIdx.HOME_CAMP);
  if (kind === 'horse') return !!ownBeast() && isOpen(FunctionManageIdx.TEMPLE_GODBEAST);
  return true;
}

/** Table row of the beast that the player rides. */
const ownBeast = () => TemplateReader.getTemplateById(TemplateReader.HORSE, CharData.mount.Sel);

import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { stage } from '../../engine/Stage';
import { clamp } from '../../engine/clamp';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CrossCartoonData } from './CrossCartoonData';
import { CrossServerLogic } from './CrossServerLogic';
import { FlagOf, showServerFlag } from './serverFlag';

/** Pages of the story, with the animations that show and hide the text of each page. */
const PAGES = [
  { picture: 'cartoonpic_1.png', showsText: 'ani_begin', hidesText: 'ani_beginmiss' },
  { picture: 'cartoonpic_1.png', showsText: 'ani_twobegin', hidesText: 'ani_twoend' },
  { picture: 'cartoonpic_1.png', showsText: 'ani_threebegin', hidesText: 'ani_threeend' },
  { picture: 'cartoonpic_2.png', showsText: 'ani_end', hidesText: '' },
] as const;
const LAST_PAGE = PAGES.length - 1;
const SLOTS = [1, 2, 3, 4] as const;
const MIN_SWIPE_PIXELS = 30;

/** Value of `pressedAt` while the player does not touch the pages. */
const NOT_PRESSED = -1;

/**
 * Introduction to a season (contest of four servers): a few pictures that each player sees once. The arrows, a swipe
 * and the button "Go on" call `turnPage`. The text of the old page disappears, then the list scrolls. Its event
 * 'scroll' calls `followScroll`, which starts the new page (`startPage`). Meanwhile the player must wait (`isPlaying`).
 */
export class CrossCartoon extends QF_Window<'ActivityCross/Crosscartoon'> {
  /**
   * Whether a text is appearing or disappearing. Meanwhile the player can neither turn the page nor close the window.
   */
  private isPlaying = false;
  /** Where the player has pressed the pages, in pixels from the left edge of the stage. */
  private pressedAt = NOT_PRESSED;
  /** The page that `startPage` has started last; -1 before the first one. */
  private currentPage = -1;
  private readonly list = this.view.getChild('lst_under');

  constructor() {
    super('ActivityCross/Crosscartoon', { mode: 'full' });
    const { view, list } = this;
    this.setMaskClick(false);
    list.setRenderer(this, (index: number, item: UiOf<'ActivityCross/Crosscartoon.lst_under_item'>) => {
      item.touchable = false;
      item.setSize(list.width, list.height);
      item.getChild('lod_img').url = ResConfig.getActivityOpenBg2(PAGES[index].picture);
    });
    list.numItems = PAGES.length;
    list.on('scroll', this, this.followScroll);
    list.on('down', this, ({ stageX }: { stageX: number }) => (this.pressedAt = stageX));
    view.getChild('lst_type').numItems = PAGES.length;
    view.getChild('btn_left').onClick(this, () => this.turnPage(-1));
    view.getChild('btn_right').onClick(this, () => this.turnPage(1));
    // "Go on": closes the window only on the last page.
    view.getChild('btn_more').onClick(this, this.closeInterface);
  }

  /** Shows the story that `record.tab` names, unless the player has seen it. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const story = record?.tab ?? 0;
    const { inst: seenStories } = CrossCartoonData;
    const isNew = seenStories.IsShowCrossCartoon(story);
    if (!record || !isNew) return false;
    super.onDisplay(record);
    this.showServers();
    this.list.scrollToView(0);
    this.startPage(0);
    // From now on, the story counts as seen.
    seenStories.ShowCrossCartoon(story);
    stage.on('up', this, this.onPointerUp);
    // While the scene changes, the player does not see the story: begin again when he does.
    GameEventManager.on(GameEventType.SCENE_JUMP_ANIMATION_HIDE, this, () => this.startPage(0));
    return true;
  }

  override resize(): void {
    super.resize();
    // The constructor of the base class calls this method when `currentPage` has no value yet.
    const isPageShown = this.currentPage >= 0;
    if (!isPageShown) return;
    this.list.numItems = PAGES.length;
    this.list.scrollToView(this.currentPage);
  }

  /** Shows names and flags of the four servers, the player's own server first. */
  private showServers(): void {
    const { inst } = CrossServerLogic;
    const ownServer = inst.getOwnServiceID();
    const servers = Object.keys(inst.mapServerInfo)
      .map(Number)
      .sort((a, b) => Number(b === ownServer) - Number(a === ownServer) || a - b);
    SLOTS.forEach((slot, i) => {
      const place = this.view.getChild(`lod_flag${slot}`);
      const server = servers[i];
      const name = server ? inst.getServiceName(server) : TemplateReader.getLanguageById(Text.NONE_YET);
      place.getChild('textname').text = name;
      showServerFlag(place.getChild('com_slot'), server ? inst.getServiceFlatInfo(server) : '', FlagOf.SERVER);
    });
  }

  /**
   * Starts the page that `turnPage` or a long swipe has scrolled into view. `isPlaying` is then set, so the end of the
   * swipe does not turn another page.
   */
  private followScroll(): void {
    const pageInView = Math.round((this.list.scrollPane?.posX ?? 0) / this.list.width);
    if (pageInView !== this.currentPage) this.startPage(clamp(pageInView, 0, LAST_PAGE));
  }

  /** Plays the animation that shows a page's text. The arrows to the other pages appear after it. */
  private startPage(page: number): void {
    const { view } = this;
    if (this.currentPage >= 0) view.getTransition(PAGES[this.currentPage].showsText).stop();
    this.currentPage = page;
    view.getChild('lst_type').selectedIndex = page;
    view.setPage('c_type', page);
    this.setPlaying(true);
    view.getTransition(PAGES[page].showsText).play(
      Callback.of(this, () => {
        this.setPlaying(false);
        view.getChild('btn_left').visible = page > 0;
        view.getChild('btn_right').visible = page < LAST_PAGE;
      }),
    );
  }

  private setPlaying(isPlaying: boolean): void {
    this.isPlaying = isPlaying;
    this.list.touchable = !isPlaying;
    if (!isPlaying) return;
    for (const name of ['btn_left', 'btn_right'] as const) this.view.getChild(name).visible = false;
  }

  /** Turns to the next (1) or the previous (-1) page, after the text of this page has disappeared. */
  private turnPage(by: 1 | -1): void {
    const nextPage = this.currentPage + by;
    const exists = nextPage >= 0 && nextPage <= LAST_PAGE;
    if (this.isPlaying || !exists) return;
    const { hidesText } = PAGES[this.currentPage];
    const showNextPage = () => {
      // Calls `followScroll`, which starts the page, unless the list is already there.
      this.list.scrollToView(nextPage);
      if (this.currentPage !== nextPage) this.startPage(nextPage);
    };
    if (!hidesText) {
      showNextPage();
      return;
    }
    this.setPlaying(true);
    this.view.getTransition(hidesText).play(Callback.of(this, showNextPage));
  }

  /** Turns the page after a swipe: to the next page if the finger has moved to the left. */
  private onPointerUp({ stageX }: { stageX: number }): void {
    const movedBy = this.pressedAt < 0 ? 0 : stageX - this.pressedAt;
    this.pressedAt = NOT_PRESSED;
    if (Math.abs(movedBy) >= MIN_SWIPE_PIXELS) this.turnPage(movedBy < 0 ? 1 : -1);
  }

  /** Closes the window on the last page. On all others, turns to the next page instead. */
  override closeInterface(): void {
    if (this.isPlaying) return;
    if (this.currentPage < LAST_PAGE) this.turnPage(1);
    else super.closeInterface();
  }

  override onHide(): void {
    super.onHide();
    stage.off('up', this, this.onPointerUp);
    GameEventManager.offAllCaller(this);
  }
}

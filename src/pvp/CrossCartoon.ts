/*
 * Plays a short picture story, one page at a time, and shows the season's servers with their
 * flags. Arrows, swipes and the close button all lead to turnPage, which plays the leaving
 * animation of the current page, scrolls the list and lets startPage play the next opening. While
 * an animation runs, isPlaying blocks further turns and closing. The list's scroll event can start
 * a page too, so currentPage is compared first to avoid starting the same page twice.
 */
import type { ComPublicData } from '../core/ComPublicData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { stage } from '../engine/Stage';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { CrossCartoonData } from './CrossCartoonData';
import { CrossServerLogic } from './CrossServerLogic';
import { FlagOf, showServerFlag } from './serverFlag';

/**
 * Each page names the animation that opens it and the one that leaves it. An empty leaves means
 * that the page is left without an animation.
 */
const PAGES = [
  { picture: 'cartoonpic_1.png', opens: 'ani_begin', leaves: 'ani_beginmiss' },
  { picture: 'cartoonpic_1.png', opens: 'ani_twobegin', leaves: 'ani_twoend' },
  { picture: 'cartoonpic_1.png', opens: 'ani_threebegin', leaves: 'ani_threeend' },
  { picture: 'cartoonpic_2.png', opens: 'ani_end', leaves: '' },
] as const;
const LAST_PAGE = PAGES.length - 1;
const SLOTS = [1, 2, 3, 4] as const;
const MIN_SWIPE_PIXELS = 30;

/** Introduction to a season (contest of four servers): a few pictures that each player sees once. */
export class CrossCartoon extends QF_Window<'ActivityCross/Crosscartoon'> {
  private isPlaying = false;
  /**
   * Horizontal position where the list was pressed, or -1 when no press is under way.
   */
  private pressedAt = -1;
  private currentPage = -1;
  private readonly list = this.view.getChild('lst_under');

  constructor() {
    super('ActivityCross/Crosscartoon', { mode: 'full' });
    const { view, list } = this;
    this.setMaskClick(false);
    list.setRenderer(this, (index: number, item: UiOf<'ActivityCross/Crosscartoon.lst_under_item'>) => {
      item.touchable = false;
      // Each picture fills the list exactly, so one list width of scrolling equals one page.
      // followScroll depends on this.
      item.setSize(list.width, list.height);
      item.getChild('lod_img').url = ResConfig.getActivityOpenBg2(PAGES[index].picture);
    });
    list.numItems = PAGES.length;
    list.on('scroll', this, this.followScroll);
    list.on('down', this, ({ stageX }: { stageX: number }) => (this.pressedAt = stageX));
    view.getChild('lst_type').numItems = PAGES.length;
    view.getChild('btn_left').onClick(this, () => this.turnPage(-1));
    view.getChild('btn_right').onClick(this, () => this.turnPage(1));
    view.getChild('btn_more').onClick(this, this.closeInterface);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    const story = record?.tab ?? 0;
    // Refuses to open without a record or when this story is not due. This happens before any
    // listener is added, so nothing has to be undone.
    if (!record || !CrossCartoonData.inst.IsShowCrossCartoon(story)) return false;
    super.onDisplay(record);
    this.showServers();
    this.list.scrollToView(0);
    this.startPage(0);
    CrossCartoonData.inst.ShowCrossCartoon(story);
    // Listens on the stage rather than the list, so a swipe that ends outside the list is still
    // noticed.
    stage.on('up', this, this.onPointerUp);
    GameEventManager.on(GameEventType.SCENE_JUMP_ANIMATION_HIDE, this, () => this.startPage(0));
    return true;
  }

  override resize(): void {
    super.resize();
    // Written as a negated comparison so that undefined also returns here. Field initialisers run
    // only after the base constructor, so currentPage has no value yet if resize is called from
    // there.
    if (!(this.currentPage >= 0)) return;
    // Draws the pictures again at the new list size. The scroll position then has to be restored,
    // as the same page now begins at another offset.
    this.list.numItems = PAGES.length;
    this.list.scrollToView(this.currentPage);
  }

  /** Shows the player's own server first. */
  private showServers(): void {
    const { inst } = CrossServerLogic;
    const own = inst.getOwnServiceID();
    // The own server sorts first and the others follow by id: with own server 7, the ids 3, 7, 9
    // become 7, 3, 9.
    const servers = Object.keys(inst.mapServerInfo)
      .map(Number)
      .sort((a, b) => Number(b === own) - Number(a === own) || a - b);
    SLOTS.forEach((slot, i) => {
      const place = this.view.getChild(`lod_flag${slot}`);
      // Undefined when fewer servers than slots are known; such a slot shows the NONE_YET text and
      // gets no flag info.
      const id = servers[i];
      place.getChild('textname').text = id ? inst.getServiceName(id) : TemplateReader.getLanguageById(Text.NONE_YET);
      showServerFlag(place.getChild('com_slot'), id ? inst.getServiceFlatInfo(id) : '', FlagOf.SERVER);
    });
  }

  /** Starts the animation of the page that a swipe has moved into view. */
  private followScroll(): void {
    // Rounding switches pages at the halfway point: at a width of 700, position 300 is still page
    // 0 and position 400 is page 1.
    const index = Math.round((this.list.scrollPane?.posX ?? 0) / this.list.width);
    if (index !== this.currentPage) this.startPage(Math.min(LAST_PAGE, Math.max(0, index)));
  }

  private startPage(index: number): void {
    const { view } = this;
    // Needs the old currentPage, so it comes before the assignment. It also covers a restart of
    // the same page.
    if (this.currentPage >= 0) view.getTransition(PAGES[this.currentPage].opens).stop();
    this.currentPage = index;
    view.getChild('lst_type').selectedIndex = index;
    view.setPage('c_type', index);
    this.setPlaying(true);
    view.getTransition(PAGES[index].opens).play(
      Callback.of(this, () => {
        // Input returns only when the opening animation has ended. The first page then offers just
        // the right arrow and the last page just the left one.
        this.setPlaying(false);
        view.getChild('btn_left').visible = index > 0;
        view.getChild('btn_right').visible = index < LAST_PAGE;
      }),
    );
  }

  private setPlaying(isPlaying: boolean): void {
    this.isPlaying = isPlaying;
    this.list.touchable = !isPlaying;
    if (!isPlaying) return;
    // Arrows are only hidden here. startPage shows them again, because which ones belong there
    // depends on the page.
    for (const name of ['btn_left', 'btn_right'] as const) this.view.getChild(name).visible = false;
  }

  private turnPage(by: 1 | -1): void {
    const next = this.currentPage + by;
    if (this.isPlaying || next < 0 || next > LAST_PAGE) return;
    const { leaves } = PAGES[this.currentPage];
    const showNextPage = () => {
      this.list.scrollToView(next);
      // Scrolling may already have started this page through followScroll; starting it again would
      // replay its opening.
      if (this.currentPage !== next) this.startPage(next);
    };
    if (!leaves) {
      showNextPage();
      return;
    }
    // Blocks input during the leaving animation as well, so a second tap cannot turn two pages.
    this.setPlaying(true);
    this.view.getTransition(leaves).play(Callback.of(this, showNextPage));
  }

  private onPointerUp({ stageX }: { stageX: number }): void {
    // A release without a press on the list counts as no movement. Pressing at 400 and releasing
    // at 360 gives -40, which is past the threshold and turns to the next page.
    const moved = this.pressedAt < 0 ? 0 : stageX - this.pressedAt;
    this.pressedAt = -1;
    if (Math.abs(moved) >= MIN_SWIPE_PIXELS) this.turnPage(moved < 0 ? 1 : -1);
  }

  /** Turns to the next page. Only on the last page does this close the window. */
  override closeInterface(): void {
    if (this.isPlaying) return;
    if (this.currentPage < LAST_PAGE) this.turnPage(1);
    else super.closeInterface();
  }

  override onHide(): void {
    super.onHide();
    // The stage outlives this window, so a listener left on it would go on turning pages while the
    // window is hidden.
    stage.off('up', this, this.onPointerUp);
    GameEventManager.offAllCaller(this);
  }
}

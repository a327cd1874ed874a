import { explain } from '../../core/explain';
import { BattleType } from '../../core/BattleType';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { VipData } from '../../shop/vip/VipData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { daysUntil } from './classicRules';
import { buyAttempts } from '../instanceFight';
import type { InstanceJDZYData } from './InstanceJDZYData';
import { InstanceJDZYLogic } from './InstanceJDZYLogic';
import { SectionList } from './SectionList';

const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_JDZY;
const HELP_TEXT = 9900010;
const OPENS_IN_TEXT = 108310;
const ATTEMPTS_LEFT_TEXT = 105238;

/** Pages of `c_open`: a chapter opens on one day of the week. */
enum OpeningPage {
  OPEN_TODAY,
  OPENS_LATER,
}

type ChapterRow = RowOf<typeof TemplateReader.FB_CLASSIC_CHAPTER>;

/**
 * The proving grounds: the chapters of the week, and the sections (battles) of the selected one (`SectionList`). Each
 * weekday has its own chapter, which can be fought only on that day. `update` draws the chapters, and `showChapter` the
 * selected one.
 */
export class InstanceJDZY extends QF_Dialog<'FuBen/ChapterList'> {
  private chapters: ChapterRow[] = [];
  /** The chapter that the player or a link has selected. 0 shows today's chapter, also after a new day has begun. */
  private m_selectChapterID = 0;
  private readonly sections: SectionList;

  constructor() {
    super('FuBen/ChapterList');
    const { view } = this;
    view.getChild('lst_chapter').setRenderer(this, this.drawChapter);
    this.sections = new SectionList(view.getChild('list_content'));
    view.getChild('btn_add').onClick(this, this.onBuySurplusValue);
  }

  /** Opens at today's chapter, or at the one that a link names. After a battle, the same chapter as before is shown. */
  override onDisplay(record: (ComPublicData & { tab?: number | string }) | null = null): boolean {
    super.onDisplay(record);
    this.chapters = TemplateReader.getTemplateArray(TemplateReader.FB_CLASSIC_CHAPTER);

    // Links contain the id of a chapter, such as 2, or of a section in it, such as 211.
    const link = record?.tab ?? 0;
    const linkedChapter = link > 100 ? Math.floor(link / 100) : link;
    const returnsFromBattle = !!record?.isSceneBack;
    if (linkedChapter || !returnsFromBattle) this.m_selectChapterID = linkedChapter;
    this.sections.resetScroll();
    this.update();

    InstanceJDZYLogic.inst.sendInstanceJDZYGetInfo();
    GameEventManager.on(GameEventType.INSTANCE_JDZY_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.update);
    return true;
  }

  /** Draws the chapters, the attempts left, and the selected chapter. */
  private update(): void {
    const { view } = this;
    const id = this.m_selectChapterID || (InstanceJDZYLogic.today?.nID ?? 1);
    const chapter = this.chapters.find((row) => row.id === id);
    const list = view.getChild('lst_chapter');
    list.numItems = this.chapters.length;
    list.selectedIndex = chapter ? this.chapters.indexOf(chapter) : -1;
    view.getChild('text_surplus_value').text = TemplateReader.getLanguageById2(
      ATTEMPTS_LEFT_TEXT,
      VipData.getSurplusValue(BATTLE_TYPE),
    );

    if (!chapter) return;
    const progress = InstanceJDZYLogic.getData(id);
    view.getChild('text_name').text = chapter.name;
    view.getChild('text_des').text = chapter.desc;
    if (progress) this.showChapter(chapter, progress);
    else this.sections.clear();
  }

  /** Shows the sections of a chapter, the day on which it opens, and the rewards of the next section. */
  private showChapter(chapter: ChapterRow, progress: InstanceJDZYData): void {
    const { view } = this;
    const sections = TemplateReader.getTemplateArray(TemplateReader.FB_CLASSIC_SECTION).filter(
      ({ cid }) => cid === chapter.id,
    );
    this.sections.show(sections, progress);

    view.setPage('c_open', progress.nOpen ? OpeningPage.OPEN_TODAY : OpeningPage.OPENS_LATER);
    view.getChild('text_open').text = this.openingText(chapter);

    // When the player has won all sections, the last one stays.
    const nextSection = sections.find(({ id }) => id === progress.nMaxPassID + 1) ?? sections.at(-1);
    fillRewards(view.getChild('lst_reward'), nextSection?.rewards);
  }

  /** Draws a chapter with the number of days until it opens again. */
  private drawChapter(index: number, cell: UiOf<'FuBen/ChapterList.lst_chapter_item'>): void {
    const chapter = this.chapters[index];
    const { id, name, opentime: weekday } = chapter;
    cell.name = `chapter_${id}`;
    // Each weekday has its own picture.
    cell.setPage('status', weekday - 1);
    cell.setPage('currentday', InstanceJDZYLogic.getJDZYIsOpen(id));
    cell.getChild('text_name').text = name;
    cell.getChild('text_next').text = this.openingText(chapter);
    cell.offAll(this);
    cell.onClick(this, () => {
      this.m_selectChapterID = id;
      this.update();
    });
  }

  /** Says in how many days a chapter opens. */
  private openingText({ opentime: weekday }: ChapterRow): string {
    const idOfToday = InstanceJDZYLogic.today?.nID;
    // 0 until the server has sent the chapters.
    const today = this.chapters.find(({ id }) => id === idOfToday)?.opentime ?? 0;
    return TemplateReader.getLanguageById2(OPENS_IN_TEXT, daysUntil(weekday, today));
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  private onBuySurplusValue(): void {
    buyAttempts(BATTLE_TYPE);
  }
}

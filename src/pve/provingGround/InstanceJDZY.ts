import { explain } from '../../core/explain';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { VipData } from '../../shop/VipData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { daysUntil } from './classicRules';
import { buyAttempts, hasAttempt } from '../instanceFight';
import { InstanceJDZYLogic, type SectionRow, type InstanceJDZYData } from './InstanceJDZYLogic';

const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_JDZY;
const HELP_TEXT = 9900010;
const OPENS_IN_TEXT = 108310;
const ATTEMPTS_LEFT_TEXT = 105238;
const ENEMIES = ['com_npc_0', 'com_npc_1', 'com_npc_2', 'com_npc_3', 'com_npc_4'] as const;
enum SectionStatus {
  TO_FIGHT,
  LOCKED,
  PASSED,
}

/** Pages of `c_open`: a chapter opens on one day of the week. */
enum OpeningPage {
  OPEN_TODAY,
  OPENS_LATER,
}

type ChapterRow = RowOf<typeof TemplateReader.FB_CLASSIC_CHAPTER>;

/**
 * The proving grounds: the chapters of the week, and the sections (battles) of the selected one. Each weekday has its
 * own chapter, which can be fought only on that day. A section that the player has won can be swept: he wins it again
 * without a battle. `update` draws the chapters, and `showChapter` the selected one.
 */
export class InstanceJDZY extends QF_Dialog<'FuBen/ChapterList'> {
  private chapters: ChapterRow[] = [];
  private m_aryBattleTem: SectionRow[] = [];
  private m_selectChapterID = 0;
  /** The player or a link has selected the chapter, so updates do not change it. */
  private isChapterSelected = false;
  /** Id of the section to which the list was last scrolled. */
  private scrolledSection = -1;

  constructor() {
    super('FuBen/ChapterList');
    const { view } = this;
    view.getChild('lst_chapter').setRenderer(this, this.drawChapter);
    const sections = view.getChild('list_content');
    sections.setVirtual();
    sections.setRenderer(this, this.drawSection);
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
    if (linkedChapter) {
      this.m_selectChapterID = linkedChapter;
      this.isChapterSelected = true;
    } else if (!returnsFromBattle) {
      // `update` then shows today's chapter.
      this.isChapterSelected = false;
    }
    // Makes `update` scroll the list to the section that the player can fight.
    this.scrolledSection = -1;
    this.update();

    InstanceJDZYLogic.inst.sendInstanceJDZYGetInfo();
    GameEventManager.on(GameEventType.INSTANCE_JDZY_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.update);
    return true;
  }

  /** Weekday of today's chapter, from 1 (Monday); 0 until the server has sent the chapters. */
  private get today(): number {
    const id = InstanceJDZYLogic.today?.nID;
    return this.chapters.find((chapter) => chapter.id === id)?.opentime ?? 0;
  }

  /** Redraws the chapters and the selected one. Until the player selects a chapter, today's is shown. */
  private update(): void {
    const showsToday = !this.isChapterSelected || !this.m_selectChapterID;
    if (showsToday) this.m_selectChapterID = InstanceJDZYLogic.today?.nID ?? 1;

    const { view, m_selectChapterID: id } = this;
    const list = view.getChild('lst_chapter');
    list.numItems = this.chapters.length;
    list.selectedIndex = this.chapters.findIndex((chapter) => chapter.id === id);
    view.getChild('text_surplus_value').text = TemplateReader.getLanguageById2(
      ATTEMPTS_LEFT_TEXT,
      VipData.getSurplusValue(BATTLE_TYPE),
    );

    const chapter = this.chapters.find((row) => row.id === id);
    const progress = InstanceJDZYLogic.getData(id);
    if (!chapter) return;
    view.getChild('text_name').text = chapter.name;
    view.getChild('text_des').text = chapter.desc;
    if (progress) this.showChapter(chapter, progress);
    else view.getChild('list_content').numItems = 0;
  }

  /** Shows the sections that the player has won, the next one to fight, and the locked one after it. */
  private showChapter(chapter: ChapterRow, { nMaxPassID: lastWon, nOpen: isToday }: InstanceJDZYData): void {
    const { view } = this;
    const allSections = TemplateReader.getTemplateArray(TemplateReader.FB_CLASSIC_SECTION).filter(
      ({ cid }) => cid === chapter.id,
    );
    // The ids of a chapter's sections are consecutive.
    const nextToWin = lastWon + 1;
    const lockedAfterIt = lastWon + 2;
    this.m_aryBattleTem = allSections.filter(({ id }) => id <= lockedAfterIt);
    view.getChild('list_content').numItems = this.m_aryBattleTem.length;
    this.scrollToNewSection(lastWon);

    // Each chapter is open on one day of the week.
    view.setPage('c_open', isToday ? OpeningPage.OPEN_TODAY : OpeningPage.OPENS_LATER);
    const daysToWait = daysUntil(chapter.opentime, this.today);
    view.getChild('text_open').text = TemplateReader.getLanguageById2(OPENS_IN_TEXT, daysToWait);

    // When the player has won all sections, the last one stays.
    const nextSection = allSections.find(({ id }) => id === nextToWin) ?? allSections.at(-1);
    fillRewards(view.getChild('lst_reward'), nextSection?.rewards);
  }

  /**
   * Scrolls to the last unlocked section, but only when it is a new one: while the player sweeps a section several
   * times (wins it without a battle), its button must not move.
   */
  private scrollToNewSection(lastWon: number): void {
    const lastUnlocked = this.m_aryBattleTem.findLastIndex(
      (section) => section.userlv <= CharData.lv && section.id <= lastWon + 1,
    );
    const sectionId = this.m_aryBattleTem[lastUnlocked]?.id ?? 0;
    if (sectionId !== this.scrolledSection) this.view.getChild('list_content').scrollToView(Math.max(0, lastUnlocked));
    this.scrolledSection = sectionId;
  }

  /** Draws a chapter with the number of days until it opens again. */
  private drawChapter(index: number, cell: UiOf<'FuBen/ChapterList.lst_chapter_item'>): void {
    const { id, name, opentime: weekday } = this.chapters[index];
    cell.name = `chapter_${id}`;
    // Each weekday has its own picture.
    cell.setPage('status', weekday - 1);
    cell.setPage('currentday', InstanceJDZYLogic.getJDZYIsOpen(id));
    cell.getChild('text_name').text = name;
    cell.getChild('text_next').text = TemplateReader.getLanguageById2(OPENS_IN_TEXT, daysUntil(weekday, this.today));
    cell.offAll(this);
    cell.onClick(this, () => {
      this.m_selectChapterID = id;
      this.isChapterSelected = true;
      this.update();
    });
  }

  /** Draws a section (battle) of the selected chapter: its enemies, its rewards, and what the player can do there. */
  private drawSection(index: number, item: UiOf<'FuBen/ChapterList.list_content_item'>): void {
    const section = this.m_aryBattleTem[index];
    const { id } = section;
    const status = this.statusOf(section);
    const isPassed = status === SectionStatus.PASSED;
    item.name = `section_${id}`;
    item.setPage('status', status);
    item.setPage('c_next', status === SectionStatus.TO_FIGHT);

    item.getChild('text_limit').text = lacksLevelFor(section)
      ? TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, section.userlv)
      : '';
    item.getChild('text_name').text = section.name;
    // The id 211 is shown as "2-11".
    item.getChild('text_name2').text = `${Math.floor(id / 100)}-${id % 100}`;
    fillRewards(item.getChild('lst_reward'), isPassed ? section.rewards : section.firstRewards, !isPassed);
    item.getChild('com_star').setPage('c_star', InstanceJDZYLogic.getStarNum(id));
    item.getChild('text_needPower').text =
      TemplateReader.getLanguageById(Text.RECOMMENDED_POWER) + ComFunConfig.frameValue2(section.power_show);
    item.getChild('text_country').text = section.bantxt;

    const enemies = this.progress?.mapNpc.get(id) ?? [];
    ENEMIES.forEach((name, i) => {
      const slot = item.getChild(name);
      slot.visible = !!enemies[i];
      if (enemies[i]) ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_HERO}:${enemies[i]}`);
    });

    this.drawButton(item.getChild('btn_combat'), section, status);
  }

  /** The player's progress in the selected chapter. */
  private get progress(): InstanceJDZYData | undefined {
    return InstanceJDZYLogic.getData(this.m_selectChapterID);
  }

  /** Sections are unlocked one after the other, and by the player's level. */
  private statusOf(section: SectionRow): SectionStatus {
    const { progress } = this;
    const isAfterNext = section.id === (progress?.nMaxPassID ?? 0) + 2;
    if (lacksLevelFor(section) || isAfterNext) return SectionStatus.LOCKED;
    return progress?.isMopUp(section.id) ? SectionStatus.PASSED : SectionStatus.TO_FIGHT;
  }

  /**
   * The button fights a section, or sweeps a passed one (wins it without a battle). It works only on the chapter's day.
   */
  private drawButton(
    button: UiButton<'FuBen/ChapterList.list_content_item.btn_combat'>,
    section: SectionRow,
    status: SectionStatus,
  ): void {
    const isToday = !!this.progress?.nOpen;
    const isPassed = status === SectionStatus.PASSED;
    button.setPage('c_next', !isPassed);
    button.visible = status !== SectionStatus.LOCKED && isToday;
    button.title = TemplateReader.getLanguageById(isPassed ? Text.SWEEP : Text.FIGHT);
    button.offAll(this);
    if (isPassed) button.onClick(this, this.onClickMopUp, [section.id]);
    else button.onClick(this, this.onClickHeroTeam, [section]);
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  private onClickHeroTeam(section: SectionRow): void {
    if (hasAttempt(BATTLE_TYPE)) InstanceJDZYLogic.fight(section);
  }

  private onClickMopUp(section: number): void {
    if (hasAttempt(BATTLE_TYPE)) InstanceJDZYLogic.sendSweepAway(section);
  }

  private onBuySurplusValue(): void {
    buyAttempts(BATTLE_TYPE);
  }
}

const lacksLevelFor = ({ userlv }: SectionRow): boolean => userlv > CharData.lv;

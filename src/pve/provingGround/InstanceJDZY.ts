import { explain } from '../../core/explain';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { VipData } from '../../shop/VipData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { daysUntil } from './classicRules';
import { buyAttempts, hasAttempt } from '../instanceFight';
import { InstanceJDZYLogic, type SectionRow } from './InstanceJDZYLogic';

const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_JDZY;
const HELP_TEXT = 9900010;
const OPENS_IN_TEXT = 108310;
const ATTEMPTS_LEFT_TEXT = 105238;
const ENEMIES = ['com_npc_0', 'com_npc_1', 'com_npc_2', 'com_npc_3', 'com_npc_4'] as const;
const TO_FIGHT = 0;
const LOCKED = 1;
const PASSED = 2;

/** The proving grounds: the chapters of the week, and the sections of the selected one. */
export class InstanceJDZY extends QF_Dialog<'FuBen/ChapterList'> {
  private chapters: RowOf<typeof TemplateReader.FB_CLASSIC_CHAPTER>[] = [];
  private m_aryBattleTem: SectionRow[] = [];
  private m_selectChapterID = 0;
  /** The player or a link has selected the chapter, so updates do not change it. */
  private isChosen = false;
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

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  override onDisplay(record: (ComPublicData & { tab?: number | string }) | null = null): boolean {
    super.onDisplay(record);
    this.chapters = TemplateReader.getTemplateArray(TemplateReader.FB_CLASSIC_CHAPTER);
    // A link contains the id of a chapter, or of a section in it.
    const wanted = record?.tab ?? 0;
    const linked = wanted > 100 ? Math.floor(wanted / 100) : wanted;
    if (linked || !record?.isSceneBack) this.isChosen = !!linked;
    if (linked) this.m_selectChapterID = linked;
    this.scrolledSection = -1;
    this.update();
    InstanceJDZYLogic.inst.sendInstanceJDZYGetInfo();
    GameEventManager.on(GameEventType.INSTANCE_JDZY_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.update);
    return true;
  }

  private get today(): number {
    const id = InstanceJDZYLogic.today?.nID;
    return this.chapters.find((chapter) => chapter.id === id)?.opentime ?? 0;
  }

  private update(): void {
    if (!this.isChosen || !this.m_selectChapterID) this.m_selectChapterID = InstanceJDZYLogic.today?.nID ?? 1;
    const { view, m_selectChapterID: id } = this;
    const list = view.getChild('lst_chapter');
    list.numItems = this.chapters.length;
    list.selectedIndex = this.chapters.findIndex((chapter) => chapter.id === id);
    view.getChild('text_surplus_value').text = TemplateReader.getLanguageById2(
      ATTEMPTS_LEFT_TEXT,
      VipData.getSurplusValue(BATTLE_TYPE),
    );
    const chapter = this.chapters.find((row) => row.id === id);
    const data = InstanceJDZYLogic.getData(id);
    if (!chapter) return;
    view.getChild('text_name').text = chapter.name;
    view.getChild('text_des').text = chapter.desc;
    if (!data) {
      view.getChild('list_content').numItems = 0;
      return;
    }
    const chapterSections = TemplateReader.getTemplateArray(TemplateReader.FB_CLASSIC_SECTION).filter(
      ({ cid }) => cid === id,
    );
    this.m_aryBattleTem = chapterSections.filter((section) => section.id <= data.nMaxPassID + 2);
    const sections = view.getChild('list_content');
    sections.numItems = this.m_aryBattleTem.length;
    const next = this.m_aryBattleTem.findLastIndex(
      (section) => section.userlv <= CharData.lv && section.id <= data.nMaxPassID + 1,
    );
    // Scrolls only when a new section is unlocked: while the player sweeps a section several times (wins it without a
    // battle), its button must not move.
    const ahead = this.m_aryBattleTem[next]?.id ?? 0;
    if (ahead !== this.scrolledSection) sections.scrollToView(Math.max(0, next));
    this.scrolledSection = ahead;
    view.setPage('c_open', data.nOpen ? 0 : 1);
    view.getChild('text_open').text = TemplateReader.getLanguageById2(
      OPENS_IN_TEXT,
      daysUntil(chapter.opentime, this.today),
    );
    const shown = chapterSections.find((section) => section.id === data.nMaxPassID + 1) ?? chapterSections.at(-1);
    fillRewards(view.getChild('lst_reward'), shown?.rewards);
  }

  private drawChapter(index: number, cell: UiOf<'FuBen/ChapterList.lst_chapter_item'>): void {
    const { id, name, opentime } = this.chapters[index];
    cell.name = `chapter_${id}`;
    cell.setPage('status', opentime - 1);
    cell.setPage('currentday', InstanceJDZYLogic.getJDZYIsOpen(id));
    cell.getChild('text_name').text = name;
    cell.getChild('text_next').text = TemplateReader.getLanguageById2(OPENS_IN_TEXT, daysUntil(opentime, this.today));
    cell.offAll(this);
    cell.onClick(this, () => {
      this.m_selectChapterID = id;
      this.isChosen = true;
      this.update();
    });
  }

  private drawSection(index: number, item: UiOf<'FuBen/ChapterList.list_content_item'>): void {
    const section = this.m_aryBattleTem[index];
    const { id } = section;
    const data = InstanceJDZYLogic.getData(this.m_selectChapterID);
    const lacksLevel = section.userlv > CharData.lv;
    const status = lacksLevel || id === (data?.nMaxPassID ?? 0) + 2 ? LOCKED : data?.isMopUp(id) ? PASSED : TO_FIGHT;
    item.name = `section_${id}`;
    item.setPage('status', status);
    item.getChild('text_limit').text = lacksLevel
      ? TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, section.userlv)
      : '';
    item.getChild('text_name').text = section.name;
    item.getChild('text_name2').text = `${Math.floor(id / 100)}-${id % 100}`;
    fillRewards(
      item.getChild('lst_reward'),
      status === PASSED ? section.rewards : section.firstRewards,
      status !== PASSED,
    );
    item.getChild('com_star').setPage('c_star', InstanceJDZYLogic.getStarNum(id));
    const power = item.getChild('text_needPower');
    power.text = TemplateReader.getLanguageById(Text.RECOMMENDED_POWER) + ComFunConfig.frameValue2(section.power_show);
    item.getChild('text_country').text = section.bantxt;
    const enemies = data?.mapNpc.get(id) ?? [];
    ENEMIES.forEach((name, i) => {
      const slot = item.getChild(name);
      slot.visible = !!enemies[i];
      if (enemies[i]) ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_HERO}:${enemies[i]}`);
    });
    const button = item.getChild('btn_combat');
    const isToday = !!data?.nOpen;
    button.visible = status !== LOCKED && isToday;
    button.title = TemplateReader.getLanguageById(status === PASSED ? Text.SWEEP : Text.FIGHT);
    button.offAll(this);
    if (status === PASSED) button.onClick(this, this.onClickMopUp, [id]);
    else button.onClick(this, this.onClickHeroTeam, [section]);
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

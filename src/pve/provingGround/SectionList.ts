import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { CharData } from '../../player/CharData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { hasAttempt } from '../instanceFight';
import { InstanceJDZYData } from './InstanceJDZYData';
import { type SectionRow, InstanceJDZYLogic } from './InstanceJDZYLogic';

const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_JDZY;
const ENEMIES = ['com_npc_0', 'com_npc_1', 'com_npc_2', 'com_npc_3', 'com_npc_4'] as const;

enum SectionStatus {
  TO_FIGHT,
  LOCKED,
  PASSED,
}

/**
 * Sections (battles) of a chapter in the proving grounds: those that the player has won, the next one, and a locked one
 * after it. Each has a button that fights it, or sweeps it if the player has won it (wins it again without a battle).
 * The ids of a chapter's sections are consecutive.
 */
export class SectionList {
  private m_aryBattleTem: SectionRow[] = [];
  /** The player's progress in the chapter. */
  private progress = new InstanceJDZYData();
  /** Id of the section to which the list was last scrolled; -1 to scroll it with the next `show`. */
  private scrolledSection = -1;

  constructor(private readonly list: UiList<UiOf<'FuBen/ChapterList.list_content_item'>>) {
    list.setVirtual();
    list.setRenderer(this, this.drawSection);
  }

  /** Lets the next `show` scroll to the section that the player can fight. */
  resetScroll(): void {
    this.scrolledSection = -1;
  }

  clear(): void {
    this.list.numItems = 0;
  }

  /** Lists the sections of a chapter. */
  show(allSections: readonly SectionRow[], progress: InstanceJDZYData): void {
    // The player sees the sections that he has won, the next one, and the one after it.
    const lockedAfterNext = progress.nMaxPassID + 2;
    this.progress = progress;
    this.m_aryBattleTem = allSections.filter(({ id }) => id <= lockedAfterNext);
    this.list.numItems = this.m_aryBattleTem.length;

    // Scrolls to the last unlocked section, but only when it is a new one: while the player sweeps a section several
    // times, its button must not move.
    const lastUnlocked = this.m_aryBattleTem.findLastIndex(
      (section) => section.userlv <= CharData.lv && section.id <= progress.nMaxPassID + 1,
    );
    const sectionId = this.m_aryBattleTem[lastUnlocked]?.id ?? 0;
    if (sectionId !== this.scrolledSection) this.list.scrollToView(Math.max(0, lastUnlocked));
    this.scrolledSection = sectionId;
  }

  /** Draws a section: its enemies, its rewards, and what the player can do there. */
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

    const enemies = this.progress.mapNpc.get(id) ?? [];
    ENEMIES.forEach((name, i) => {
      const slot = item.getChild(name);
      slot.visible = !!enemies[i];
      if (enemies[i]) ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_HERO}:${enemies[i]}`);
    });

    // A chapter can be fought only on its day of the week.
    const button = item.getChild('btn_combat');
    const isToday = !!this.progress.nOpen;
    button.setPage('c_next', !isPassed);
    button.visible = status !== SectionStatus.LOCKED && isToday;
    button.title = TemplateReader.getLanguageById(isPassed ? Text.SWEEP : Text.FIGHT);
    button.offAll(this);
    if (isPassed) button.onClick(this, this.onClickMopUp, [section.id]);
    else button.onClick(this, this.onClickHeroTeam, [section]);
  }

  /** Sections are unlocked one after the other, and by the player's level. */
  private statusOf(section: SectionRow): SectionStatus {
    const { progress } = this;
    const isAfterNext = section.id === progress.nMaxPassID + 2;
    if (lacksLevelFor(section) || isAfterNext) return SectionStatus.LOCKED;
    return progress.isMopUp(section.id) ? SectionStatus.PASSED : SectionStatus.TO_FIGHT;
  }

  private onClickHeroTeam(section: SectionRow): void {
    if (hasAttempt(BATTLE_TYPE)) InstanceJDZYLogic.fight(section);
  }

  private onClickMopUp(section: number): void {
    if (hasAttempt(BATTLE_TYPE)) InstanceJDZYLogic.sendSweepAway(section);
  }
}

const lacksLevelFor = ({ userlv }: SectionRow): boolean => userlv > CharData.lv;

import { HeroData } from '../hero/heroes/HeroData';
import { MilitaryLogic, firstRowOf, rankOf } from './MilitaryLogic';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { rankRow } from './militaryRows';

const SKILL_TEXT = 206003;

/**
 * The list of all military ranks on the page `Military`, and the skill of the selected one. The player's own rank is
 * selected when the page opens and when he has reached a new star.
 */
export class RankList {
  private readonly rankCount = new Set(TemplateReader.getTemplateArray('Military').map((row) => rankOf(row.id))).size;

  constructor(private readonly view: UiOf<'Bag/Military'>) {
    view.getChild('lst_military').setRenderer(this, this.drawRank);
    view.getChild('lst_military').on('clickitem', this, () => this.updateSkillInfo());
  }

  draw(): void {
    this.view.getChild('lst_military').numItems = this.rankCount;
  }

  /** Draws a rank in the list. Ranks that the player has not reached are dim. */
  private drawRank(index: number, item: UiOf<'Bag/Military.lst_military_item'>): void {
    const rank = index + 1;
    // Page 1 shows the arrow to the next rank.
    item.setPage('c_max', rank !== this.rankCount);
    const isReached = rankOf(MilitaryLogic.inst.m_nTemID) >= rank;
    item.setPage('c_state', !isReached);
    item.setPage('c_skill', !!rankRow(firstRowOf(rank))?.skill);
    item.getChild('lod_rank').url = ResConfig.getMilitaryIcon(rank);
  }

  /** Selects the player's rank in the list. The rank before it stays visible. */
  showRank(): void {
    const list = this.view.getChild('lst_military');
    const ownIndex = Math.max(rankOf(MilitaryLogic.inst.m_nTemID) - 1, 0);
    list.selectedIndex = ownIndex;
    list.scrollToView(Math.max(ownIndex - 1, 0), false, true);
    this.updateSkillInfo(true);
  }

  /** Shows the skill of the selected rank. When the page opens, a rank without a skill shows that of a lower rank. */
  updateSkillInfo(isOpening = false): void {
    const { view } = this;
    let rank = view.getChild('lst_military').selectedIndex + 1;
    if (isOpening) while (rank > 1 && !rankRow(firstRowOf(rank))?.skill) rank--;
    const firstStar = firstRowOf(rank);
    const row = rankRow(firstStar);
    // The skill that was shown before stays.
    if (!row?.skill) return;

    const skill = TemplateReader.getTemplateById('Skill', row.skill);
    const isRankReached = MilitaryLogic.inst.m_nTemID >= firstStar;
    view.setPage('c_lock', !isRankReached);
    view.getChild('title_skill').text = TemplateReader.getLanguageById2(SKILL_TEXT, skill?.name, row.name);
    view.getChild('lod_skill').url = ResConfig.getHeroSkillUrl(skill?.icon || row.skill);
    view.getChild('text_skill').text = HeroData.getSkillCommonDesc(row.skill, row.skilllv || 1);
  }
}

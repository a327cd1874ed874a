import { explain } from '../../../core/explain';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import { nextSupportSite } from '../../troops/troopRules';
import { press } from '../shared/press';
import { siteRow, supportStarText } from '../shared/support';
import {
  conditions,
  conditionText,
  leaderMeets,
  matchWithLeader,
  showHeroToCome,
  isForAnyHero,
} from '../shared/troopConditions';
import { Page } from '../../../ui/framework/Page';

const HELP_TEXT = 9900187;
const SERVES_TEXT = 212028;
/** How well the hero suits the troops, in percent, while the troops have no hero. */
const MATCH_WITHOUT_HERO = 100;

/** The four supports of a troop type. They strengthen the troops and the hero who leads them. */
export class CampUI_Sup extends Page<'Hero3/com_addition'> {
  private troop!: ArmyClassData;
  /** How well the hero suits the troop type, in percent. */
  private addPer = MATCH_WITHOUT_HERO;

  constructor() {
    super('Hero3/com_addition');
    this.name = 'CampUI_Sup';
    const { view } = this;
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
    view
      .getChild('btn_binding')
      .onClick(this, () => GameEventManager.event(GameEventType.ARMY_GET_HERO_EVENT, [false, 0, 0]));
    view
      .getChild('btn_text')
      .onClick(this, () =>
        openPanel(PanelManageIdx.CAMP_SUP_PROPTOTAL, { armyData: this.troop, pipeiNum: this.addPer }),
      );
  }

  /** Shows the four supports (upgrades) of a troop type, and how well the hero who leads the troops suits them. */
  setData(troop: ArmyClassData = this.troop): void {
    const { view } = this;
    this.troop = troop;
    CampData.inst.getHeroNameCom(troop, view);
    view.getChild('text_star').text = supportStarText(troop);
    const hasLeader = !!troop.ithero;
    const { JCStar: unlockStar } = CampData;
    const isLocked = troop.star < unlockStar;
    view.setPage('c_open', hasLeader);
    view.setPage('c_ownopen', isLocked);
    view.getChild('text_onopen').text = TemplateReader.getLanguageById(Text.SKILL_OPENS_AT_STAR, unlockStar);
    const allConditions = conditions(troop);
    // How well the leader suits the troops, in percent.
    this.addPer = hasLeader ? matchWithLeader(troop).percent : MATCH_WITHOUT_HERO;
    allConditions.forEach((condition, index) => this.drawEntry(condition, index));
    showHeroToCome(view.getChild('btn_infohelp'), allConditions);
    if (hasLeader) this.showLeader();
  }

  /** Shows the hero who leads the troops, and how many of their conditions he meets. */
  private showLeader(): void {
    const { view, troop } = this;
    const { count, percent } = matchWithLeader(troop);
    const leaderName = HeroData.getHeroById(troop.ithero)?.name;
    const countText = `${count}/${conditions(troop).length}`;
    view.getChild('text_hero').text = TemplateReader.getLanguageById(SERVES_TEXT, leaderName);
    view.getChild('text_lidu').text = TemplateReader.getLanguageById(Text.CONDITIONS_MET, countText);
    view.getChild('text_pipei').text = TemplateReader.getLanguageById(Text.MATCH, `${percent}%`);
  }

  refreshItem(): void {
    this.setData();
  }

  /**
   * Draws one of the four supports (upgrades) of the troops, with its stars and the kind of hero that it needs. Only
   * the player's five strongest troop types have red dots here.
   */
  private drawEntry(heroCondition: string[], index: number): void {
    const { troop } = this;
    const support = (index + 1) as 1 | 2 | 3 | 4;
    const entry = this.view.getChild(`btn_item${support}`);
    const lastActiveSite = troop.talentSite[support];
    const stars = CampData.inst.getRealStar(lastActiveSite);
    const isOpen = troop.star >= CampData.JCStar;
    entry.setPage('c_icon', index);
    entry.setPage('c_type', isForAnyHero(heroCondition));
    entry.setPage('c_open', isOpen && leaderMeets(troop, heroCondition));
    entry.getChild('text_quest').text = conditionText(heroCondition);
    entry.getChild('com_star').setPage('c_star', stars);
    const isAmongStrongest = CampData.inst.getIsFive(troop.id);
    entry.showRedPoint(isOpen && isAmongStrongest && this.canActivateNext(support, lastActiveSite));
    press(entry, this, () => this.openSupport(heroCondition, index));
  }

  /** Opens the window with the steps of a support. */
  private openSupport(heroCondition: string[], index: number): void {
    openPanel(PanelManageIdx.CAMP_SUPSKILL_SITE, {
      additionData: heroCondition,
      idx: index,
      armyData: this.troop,
      pipeiNum: this.addPer,
    });
  }

  /** Whether the player can pay for the next site of a support. The very last site never causes a red dot. */
  private canActivateNext(support: number, lastActiveSite: number | undefined): boolean {
    const { ARMY_TALENT_SITE: rowCount, ARMY_ADD_MAXSITE: sitesPerRow } = GameDataConfig;
    const nextSite = nextSupportSite(this.troop.job, support, lastActiveSite);
    const veryLastSite = CampData.inst.getSiteID(this.troop, rowCount - 1, support, sitesPerRow);
    const siteData = siteRow(nextSite);
    return !!siteData && nextSite !== veryLastSite && CampData.inst.getSupCost(siteData.cost);
  }
}

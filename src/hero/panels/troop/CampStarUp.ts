import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_SoundManager } from '../../../ui/framework/QF_SoundManager';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import { supportRow } from '../../troops/troopRules';
import { Celebration } from '../shared/Celebration';
import { StarBurst } from '../../../ui/widgets/StarBurst';
import { factorOf, flatBonus, showHeroBonuses, starBonuses } from '../shared/support';
import { conditions, conditionText, isForAnyHero } from '../shared/troopConditions';
import type { CampStarUpData } from './troopRecords';

const SUPPORT_STAR_TEXT = 708006;
const NEW_STAR_SOUND = 135;

/** Pages of the controller "c_state". */
enum Page {
  COMPLETE_ROW,
  SUPPORT_STAR,
}

/**
 * Window that opens when a row of a support is complete. A troop type has four supports, which are upgrades with rows of
 * sites (steps). Each complete row is shown as a star of its support. A row that is complete in all four gives the troops
 * a support star: a tap (`onTap`) then leads to a second page with the bonuses of this star.
 */
export class CampStarUp extends Celebration<'Hero3/com_star_up'> {
  private troop!: ArmyClassData;
  /** Number of the support, from 1 to 4. */
  private talentRoot = 1;
  /** Stars of the support before this row was complete. */
  private previousStar = 0;
  private page = Page.COMPLETE_ROW;
  private readonly ani_star = new StarBurst('ani_star');
  private readonly ani_star_new = new StarBurst('ani_star_new', 4);

  constructor() {
    super('Hero3/com_star_up');
  }

  override onDisplay(record: CampStarUpData): boolean {
    if (!record.armyData) return false;
    super.onDisplay(record);
    this.setData(record);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.ani_star.hide();
    this.ani_star_new.hide();
    GameEventManager.event(GameEventType.CLICK_ANABLE, true);
  }

  /**
   * Shows the new star of a support, and lists what the support gives to the hero. `supID` is the last site of the
   * complete row.
   */
  setData({ armyData, supID: lastSite, talentRoot: support }: CampStarUpData): void {
    const troop = armyData!;
    this.troop = troop;
    this.talentRoot = support;
    // Rows count from 0, stars from 1.
    this.previousStar = supportRow(lastSite);

    // Draws the support twice: with its stars until now, and for its new star.
    const { view, previousStar } = this;
    const supportIndex = support - 1;
    // Which heroes the support suits.
    const condition = conditions(troop)[supportIndex];
    const [before, after] = [view.getChild('btn_heroHead1'), view.getChild('btn_heroHead2')];
    for (const picture of [before, after]) {
      picture.setPage('c_icon', supportIndex);
      picture.setPage('c_type', isForAnyHero(condition));
      picture.getChild('text_quest').text = conditionText(condition);
    }
    before.getChild('star').setPage('c_star', previousStar);
    after.getChild('com_aniStar').setPage('c_star', previousStar + 1);
    // `onOpened` shows the stars after the animation.
    after.getChild('star').visible = false;

    const highlightIfNew = (line: UiOf<'Hero3/support_step'>, site: number): void => {
      if (site === lastSite) line.playTransition('ani_show');
    };
    showHeroBonuses(view.getChild('lis_mun_item'), troop, support, lastSite, factorOf(troop), highlightIfNew);
    // The troop window compares later changes with the attributes of this moment.
    GameEventManager.event(GameEventType.CAMP_REFRESH_PROP, [CampData.inst.getCamp(troop.id)]);
    this.show(Page.COMPLETE_ROW);
  }

  /** Shows a page with the opening animation. Then `onOpened` is called, and taps call `onTap`. */
  private show(page: Page): void {
    this.page = page;
    this.view.setPage('c_state', page);
    this.celebrate(this.view.getTransition('ani_up'));
  }

  /** Shows the stars of the support with the new one, on which two bursts of light play. */
  protected override onOpened(): void {
    if (this.page !== Page.COMPLETE_ROW) return;
    const { ani_star_new: firstBurst, ani_star: secondBurst } = this;
    const support = this.view.getChild('btn_heroHead2');
    const stars = support.getChild('star');
    const place = support.getChild('com_aniStar');
    stars.visible = true;
    stars.setPage('c_star', this.previousStar + 1);
    firstBurst.play(place, place.getChild('img_1'));
    secondBurst.play(place, place.getChild('img_2'));
    QF_SoundManager.playOtherSound(NEW_STAR_SOUND);
  }

  /** The first tap shows the new support star, if there is one. Otherwise the window closes. */
  protected override onTap(): void {
    const { troop, talentRoot } = this;
    // `getCampTalentStarSite` returns this support if no other one has fewer complete rows.
    const hasNewSupportStar = CampData.inst.getCampTalentStarSite(troop, talentRoot) === talentRoot;
    if (this.page === Page.COMPLETE_ROW && hasNewSupportStar) this.showSupportStar();
    else super.onTap();
  }

  /** Shows the new support star of the troops, and what it adds to their attributes. */
  private showSupportStar(): void {
    const { troop, previousStar } = this;
    const newStar = previousStar + 1;
    const previousBonuses = new Map(starBonuses(troop.job, previousStar).map(({ key, flat }) => [key, flat]));
    const bonuses = starBonuses(troop.job, newStar);
    const list = this.view.getChild('lis_item');
    list.itemRenderer = (index: number, row: UiOf<'Hero3/support_bonus'>) => {
      const { key, flat } = bonuses[index];
      const gain = flat - (previousBonuses.get(key) ?? 0);
      row.getChild('text_prop').text = HeroData.getLgIDbyNameText(key);
      row.getChild('text_value').text = `+${flatBonus(troop, key, gain)}`;
    };
    list.numItems = bonuses.length;
    this.view.getChild('text_title2').text = TemplateReader.getLanguageById(SUPPORT_STAR_TEXT, newStar);
    this.show(Page.SUPPORT_STAR);
  }
}

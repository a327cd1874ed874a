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
import { factorOf, flatBonus, showSteps, starBonuses } from '../shared/support';
import { ANY_HERO, conditions, conditionText } from '../shared/troopConditions';
import type { CampStarUpData } from './troopRecords';

const SUPPORT_STAR_TEXT = 708006;
const NEW_STAR_SOUND = 135;

enum Page {
  row,
  bonus,
}

/**
 * Window that opens when a row of support sites (upgrade steps of a troop type) is complete. If this row is now
 * complete in all four supports, a second page shows the bonuses of the new support star.
 */
export class CampStarUp extends Celebration<'Hero3/com_star_up'> {
  private troop!: ArmyClassData;
  private talentRoot = 1;
  /** Number of rows in the same support that were complete before this row. */
  private star = 0;
  private page = Page.row;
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

  setData({ armyData, supID, talentRoot }: CampStarUpData): void {
    const { view } = this;
    const troop = armyData!;
    Object.assign(this, { troop, talentRoot, star: supportRow(supID) });
    const condition = conditions(troop)[talentRoot - 1];
    for (const name of ['btn_heroHead1', 'btn_heroHead2'] as const) {
      const head = view.getChild(name);
      head.setPage('c_icon', talentRoot - 1);
      head.setPage('c_type', condition[0] === ANY_HERO);
      head.getChild('text_quest').text = conditionText(condition);
    }
    view.getChild('btn_heroHead1').getChild('star').setPage('c_star', this.star);
    const after = view.getChild('btn_heroHead2');
    after.getChild('star').visible = false;
    after.getChild('com_aniStar').setPage('c_star', this.star + 1);
    showSteps(
      view.getChild('lis_mun_item'),
      troop,
      talentRoot,
      supID,
      factorOf(troop),
      (line, site) => site === supID && line.playTransition('ani_show'),
    );
    GameEventManager.event(GameEventType.CAMP_REFRESH_PROP, [CampData.inst.getCamp(troop.id)]);
    this.show(Page.row);
  }

  private show(page: Page): void {
    this.page = page;
    this.view.setPage('c_state', page);
    this.celebrate(this.view.getTransition('ani_up'));
  }

  /** Called after the opening animation: shows the support's new star, which was hidden until now. */
  protected override onOpened(): void {
    if (this.page !== Page.row) return;
    const head = this.view.getChild('btn_heroHead2');
    const place = head.getChild('com_aniStar');
    head.getChild('star').visible = true;
    head.getChild('star').setPage('c_star', this.star + 1);
    this.ani_star_new.play(place, place.getChild('img_1'));
    this.ani_star.play(place, place.getChild('img_2'));
    QF_SoundManager.playOtherSound(NEW_STAR_SOUND);
  }

  protected override onTap(): void {
    const { troop, star, talentRoot } = this;
    if (this.page === Page.bonus || CampData.inst.getCampTalentStarSite(troop, talentRoot) !== talentRoot) {
      super.onTap();
      return;
    }
    const before = new Map(starBonuses(troop.job, star).map(({ key, flat }) => [key, flat]));
    const gains = starBonuses(troop.job, star + 1);
    const list = this.view.getChild('lis_item');
    list.itemRenderer = (index: number, row: UiOf<'Hero3/support_bonus'>) => {
      const { key, flat } = gains[index];
      row.getChild('text_prop').text = HeroData.getLgIDbyNameText(key);
      row.getChild('text_value').text = `+${flatBonus(troop, key, flat - (before.get(key) ?? 0))}`;
    };
    list.numItems = gains.length;
    this.view.getChild('text_title2').text = TemplateReader.getLanguageById(SUPPORT_STAR_TEXT, star + 1);
    this.show(Page.bonus);
  }
}

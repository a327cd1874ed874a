import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { type BonusHero, bonusHeroes, hasLearnedBonus } from './bonusHeroes';
import { bonusSources } from './bonusSources';
import { PropertySLogic } from './PropertySLogic';
import type { PSInfoParam } from './PSInfoParam';

const NOT_LEARNED_TEXT = 702198;
/** Pages of the controller `active`: heroes that the player does not own are grey. */
enum Owned {
  YES,
  NO,
}
/** Pages of the controller `c_skill`: a bonus that counts is green. */
enum Bonus {
  COUNTS = 0,
  MISSING = 2,
}

/**
 * The window that lists the sources of a bonus, and below them all heroes who add to it or could add to it. A tap on a
 * hero leads to his window, where the player can learn the skill.
 */
export class PropertySInfo extends QF_Window<'Common/Win2_Heroadd'> {
  private bonus: readonly [type: string, object: string] = ['', ''];
  private heroes: BonusHero[] = [];

  constructor() {
    super('Common/Win2_Heroadd');
    this.view.getChild('list_hero').setRenderer(this, this.drawHero);
  }

  private get keys(): string[] {
    return this.bonus.filter(Boolean);
  }

  override onDisplay(record: PSInfoParam): boolean {
    super.onDisplay(record);
    const { type, object, strTitle } = record;
    this.setTitle({ strTitle });
    this.bonus = [type, object];
    this.belongingsChanged();
    return true;
  }

  /**
   * Called when the window opens and when heroes have changed: lists what each source adds to the bonus, and the heroes
   * who can add to it.
   */
  protected override belongingsChanged(): void {
    this.heroes = bonusHeroes(this.keys);
    const fromOwnHeroes = this.heroes.reduce((sum, { isOwned, value }) => sum + (isOwned ? value : 0), 0);
    const [keyOfAll, keyOfOne] = this.bonus;
    const sources = bonusSources(keyOfAll, keyOfOne, fromOwnHeroes);
    const list = this.view.getChild('lis_default');
    list.itemRenderer = (index: number, item: UiOf<'Common/Win2_Heroadd.lis_default_item'>) => {
      const [name, percent] = sources[index];
      item.getChild('lbl_tech').text = TemplateReader.getLanguageById(name);
      item.getChild('text_number').text = `${percent}%`;
    };
    list.numItems = sources.length;
    this.view.getChild('list_hero').numItems = this.heroes.length;
  }

  /** Draws a hero with his bonus. */
  private drawHero(index: number, item: UiOf<'Common/Win2_Heroadd.list_hero_item'>): void {
    const { id, isOwned, value, skill } = this.heroes[index];
    const hasLearned = isOwned && hasLearnedBonus(id, this.keys);
    ComSlot.setComSlot(item.getChild('btn_hero'), `${GameDataConfig.COST_TYPE_HERO}:${id}`).setOnClick(false);
    item.setPage('active', isOwned ? Owned.YES : Owned.NO);
    item.setPage('c_skill', hasLearned ? Bonus.COUNTS : Bonus.MISSING);
    const mustLearn = isOwned && !hasLearned;
    item.getChild('text_add').text = mustLearn
      ? TemplateReader.getLanguageById(NOT_LEARNED_TEXT)
      : `+${PropertySLogic.getPercentage(value)}%`;
    item.offAll(this);
    item.onClick(this, () => {
      // The upgrade window of a building may have opened this one.
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.BUILD_UPLEVEL_DLG);
      this.closeInterface();
      openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: id, skillSID: skill });
    });
  }
}

import { getInnHero } from './poolContents';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { ComHero } from '../ui/widgets/ComHero';
import { QF_Window } from '../ui/framework/QF_Window';
import { gradeColor } from './gradeColor';

const GUESTS_TEXT = 702067;
/** `resType` of `ComHero` with half of the hero's body, as in the tavern. */
const HALF_BODY = 11;
/** Page of the controller `c_function` for an item that shows a hero. */
const HERO_ITEM = 1;

/** Window with all heroes who can visit the inn: those that the player owns or has souls of. */
export class PubInnPreview extends QF_Window<'Pub/PubInnPreview'> {
  private heroes: number[] = [];

  constructor() {
    super('Pub/PubInnPreview');
    const list = this.view.getChild('list_hero');
    list.setVirtual();
    list.setRenderer(this, this.drawHero);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.view.getChild('text_des').text = TemplateReader.getLanguageById(GUESTS_TEXT);
    this.belongingsChanged();
    return true;
  }

  protected override belongingsChanged(): void {
    this.heroes = getInnHero();
    this.view.getChild('list_hero').numItems = this.heroes.length;
  }

  /**
   * Draws a hero with his name in the colour of his grade. A tap opens his details with all levels at their maximum.
   */
  private drawHero(index: number, item: UiOf<'Pub/PubInnPreview.list_hero_item'>): void {
    const id = this.heroes[index];
    const card = item.getChild('hero');
    item.setPage('c_function', HERO_ITEM);
    ComHero.create({ com: card, heroID: id, resType: HALF_BODY, isShowArmy: 0, isShowAddLevel: true });
    const potential = Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential);
    card.getChild('text_name').color = gradeColor(potential);
    item.offAll(this);
    item.onClick(this, () => openPanel(PanelManageIdx.HERO_SHARE, { id, isMax: true }));
  }
}

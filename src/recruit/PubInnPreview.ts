import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { ComHero } from '../ui/widgets/ComHero';
import { QF_Window } from '../ui/framework/QF_Window';
import { PubLogic } from './PubLogic';

const GUESTS_TEXT = 702067;
const OF_TAVERN = 11;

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
    this.heroes = PubLogic.getInnHero();
    this.view.getChild('list_hero').numItems = this.heroes.length;
  }

  private drawHero(index: number, item: UiOf<'Pub/PubInnPreview.list_hero_item'>): void {
    const id = this.heroes[index];
    const card = item.getChild('hero');
    item.setPage('c_function', 1);
    ComHero.create({ com: card, heroID: id, resType: OF_TAVERN, isShowArmy: 0, isShowAddLevel: true });
    card.getChild('text_name').color = ResConfig.getTxtQulityColor(
      Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential) + 1,
    );
    item.offAll(this);
    item.onClick(this, () => openPanel(PanelManageIdx.HERO_SHARE, { id, shareType: 1, isMax: true }));
  }
}

import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { bonusesOfSeason, bonusesOfWorld, type LastingBonus } from './lastingBonuses';
import { UiButton } from '../engine/ui/UiButton';

/** Pages of the controller `c_state`: the kinds of bonuses in both lists of the profile. */
export enum BonusPage {
  OF_WORLD,
  OF_SEASON,
  /** A buff from a used item. `ItemBuffList` shows these. */
  BUFF,
}

/** The list of the profile with the bonuses that the player has without using an item. Each has a help button. */
export class LastingBonusList {
  private bonuses: (LastingBonus & { page: BonusPage })[] = [];

  constructor(private readonly view: UiOf<'PlayerHead/PlayerHead'>) {
    view.getChild('lst_AT').setRenderer(this, this.renderAt);
  }

  show(): void {
    this.view.getChild('lst_AT').numItems = this.getlstAtLength();
  }

  /** Collects the bonuses, and returns their number. */
  private getlstAtLength(): number {
    this.bonuses = [
      ...bonusesOfWorld().map((bonus) => ({ ...bonus, page: BonusPage.OF_WORLD })),
      ...bonusesOfSeason().map((bonus) => ({ ...bonus, page: BonusPage.OF_SEASON })),
    ];
    return this.bonuses.length;
  }

  /** Draws a bonus: what it improves, its value, and the button that explains it. */
  private renderAt(index: number, item: UiOf<'PlayerHead/bonus'>): void {
    const bonus = this.bonuses[index];
    const { page, name, improved, value, color } = bonus;
    item.setPage('c_state', page);
    item.getChild('text_name').text = name;
    item.getChild('text_show').text = improved;
    item.getChild('text_percent').text = value;
    if (color) item.getChild('text_percent').color = color;
    this.showHelp(item.getChild('btn_tips'), bonus);
  }

  /** Shows the button that explains a bonus. */
  private showHelp(button: UiButton, { help, helpValues = [] }: LastingBonus): void {
    button.offAll(this);
    button.visible = !!help;
    if (!help) return;
    const openHelp = () =>
      openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
        str: TemplateReader.getLanguageById2(help, ...helpValues),
        button,
      });
    button.onClick(this, openHelp);
  }
}

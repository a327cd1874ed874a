import type { ComPublicData } from '../../core/ComPublicData';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { showHero, type Slot } from './linkedHeroes';
import { byHero, type HeroLinks, type Link } from './linkGroups';

type Item = UiOf<'HeroTeam/com_heroteam_layer.lst_hero2_item'>;

/**
 * Shows the new links of a team (skills that trigger skills of other heroes) in short form, one after another over the
 * team window, then closes.
 */
export class HeroTeamLinkEffectAni extends QF_Window<'HeroTeam/com_heroteam_layer'> {
  private groups: HeroLinks[] = [];
  private shownIndex = -1;

  constructor() {
    super('HeroTeam/com_heroteam_layer', { autoCenter: false, maskAlpha: 0 });
    this.MaskClick = false;
    this.view.getChild('lst_hero2').setRenderer(this, this.drawHero);
  }

  override onDisplay(record: ComPublicData & { x?: number; y?: number; aryHero?: readonly Link[] }): boolean {
    super.onDisplay(record);
    this.view.setXY(record.x ?? 0, record.y ?? 0);
    this.groups = byHero(record.aryHero ?? []);
    this.shownIndex = -1;
    this.view.getChild('lst_hero2').numItems = this.groups.length;
    timer.frameOnce(1, this, this.showNextHero);
    return true;
  }

  /** Shows a hero and the heroes whose skills his own skills trigger. `showNextHero` makes the entry visible. */
  private drawHero(index: number, item: Item): void {
    const { hero, partners } = this.groups[index];
    item.visible = false;
    showHero(item.getChild('com_slot_hero'), hero);
    const list = item.getChild('lst_hero');
    list.itemRenderer = (partner: number, slot: Slot) => showHero(slot, partners[partner]);
    list.numItems = partners.length;
  }

  private showNextHero(): void {
    const item = this.view.getChild('lst_hero2').rowAt(++this.shownIndex) as Item | null;
    if (this.shownIndex >= this.groups.length || !item) {
      this.closeInterface();
      return;
    }
    item.visible = true;
    item.playTransition('ani_in', Callback.of(this, this.showNextHero));
  }
}

import type { ComPublicData } from '../../core/ComPublicData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { PageHost } from '../PageHost';
import { LegionCityWar_TF } from './LegionCityWar_TF';

/** Window that shows the page of the legion's crusades (planned attacks on cities) outside of the war window. */
export class LegionTF extends QF_Window<'Legion/crusade_window'> {
  private readonly pages = new PageHost(this.view.getChild('com_page'), [() => new LegionCityWar_TF()]);

  constructor() {
    super('Legion/crusade_window');
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.pages.show(0, record);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.pages.hide();
  }

  override onDestroy(): void {
    super.onDestroy();
    this.pages.dispose();
  }
}

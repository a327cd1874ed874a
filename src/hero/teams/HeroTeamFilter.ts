import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { stage } from '../../engine/Stage';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';

/** Ids of the texts that name the values to sort by, in the order of `FilterIdx`. */
const VALUE_TEXTS: TextId[] = [106141, 106142, 106143];
/** Sent instead of a chosen value when the window closes. */
const CLOSED = -1;

/** Window to choose the value by which the heroes are sorted. */
export class HeroTeamFilter extends QF_Window<'HeroTeam/com_filter'> {
  constructor() {
    super('HeroTeam/com_filter', { autoCenter: false, maskAlpha: 0 });
    const list = this.view.getChild('list_content');
    list.itemRenderer = (index, item) => {
      (item as UiOf<'HeroTeam/com_filter.list_content_item'>).getChild('title').text = TemplateReader.getLanguageById(
        VALUE_TEXTS[index],
      );
      item.offAll(this);
      item.onClick(this, () => {
        GameEventManager.event(GameEventType.HERO_TEAM_FILTER_UPDATE, [index]);
        this.closeInterface();
      });
    };
  }

  /** `param` is the position of the window's lower left corner: "x,y". */
  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    const [x, y] = String(record.param).split(',').map(Number);
    this.view.setPivot(0, 1, true);
    this.view.setXY(Math.min(x || 0, stage.width - this.view.width * this.view.scaleX), y || 0);
    this.view.getChild('list_content').numItems = VALUE_TEXTS.length;
    return true;
  }

  override onHide(): void {
    super.onHide();
    GameEventManager.event(GameEventType.HERO_TEAM_FILTER_UPDATE, [CLOSED]);
  }
}

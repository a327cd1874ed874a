import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { LegionData } from './LegionData';
import { drawLevelField, LEVEL_FIELDS } from './levelFields';

const SHOWN_MS = 4000;

/** Announces that the legion has reached a new level. */
export class LegionUpLevelInfo extends QF_Window<'Legion/com_up_ani'> {
  constructor() {
    super('Legion/com_up_ani');
    this.view.onClick(this, this.closeInterface);
    this.view.getChild('list_item').setRenderer(this, (index: number, item: UiOf<'Legion/level_field'>) => {
      const rowOf = (level: number) => TemplateReader.getTemplateById(TemplateReader.FACTION_LV, level);
      const { legionLevel: newLevel } = LegionData.inst;
      drawLevelField(index, item, rowOf(newLevel - 1), rowOf(newLevel));
    });
  }

  /** Shows what the new level has changed. The window closes by itself after some seconds. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.update();
    // The legion's new level may arrive after this window has opened.
    GameEventManager.on(GameEventType.LEGION_UPDATE, this, this.update);
    this.view.getChild('ani_title').playOnce();
    timer.once(SHOWN_MS, this, this.closeInterface);
    return true;
  }

  private update(): void {
    this.view.getChild('list_item').numItems = LEVEL_FIELDS.length;
  }
}

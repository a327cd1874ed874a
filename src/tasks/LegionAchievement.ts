/*
 * Wraps a `TaskAchievement` page for the legion's achievements in a dialog. The dialog places the
 * page in `com_list` and passes showing, resizing and hiding on to it.
 */
import { ResConfig } from '../core/ResConfig';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { TaskAchievement } from './TaskAchievement';
import { AchievementOf } from './TaskData';

/** Hero whose picture stands beside the list. */
const HERALD = 1028;

/** Window with the player's achievements for his legion. */
export class LegionAchievement extends QF_Dialog<'Legion/Legion_achieve'> {
  private readonly page = new TaskAchievement(AchievementOf.LEGION);

  constructor() {
    super('Legion/Legion_achieve');
    this.view.getChild('icon_hero').url = ResConfig.getHeroHalfUrl(HERALD);
    this.view.getChild('com_list').addChild(this.page);
    this.resize();
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.page.onDisplay();
    return true;
  }

  override resize(): void {
    super.resize();
    const place = this.view.getChild('com_list');
    // Fields are set only after `super()` returns, so `page` is still undefined if the base
    // constructor calls `resize`.
    this.page?.view.setSize(place.width, place.height);
  }

  override onHide(): void {
    super.onHide();
    this.page.onHide();
  }
}

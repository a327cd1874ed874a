/*
 * Shows the city and heroes of a chapter together with its two missions, and keeps both current.
 * Opening the page draws everything once; a task update draws the mission blocks again, and the
 * timer only redraws their missions. Changed belongings refresh just the city and heroes.
 */
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Page } from '../../ui/framework/Page';
import { ChapterBlocks } from './ChapterBlocks';
import { showCityAndHeroes } from './warriors';

/** Number of missions that the page has room for. */
const MISSIONS = 2;

/** Page of the second chapter: players join in legions. */
export class ServerMissionLegion extends Page<'Rise/Rise_City'> {
  private readonly blocks: ChapterBlocks;

  constructor(chapter = 2) {
    super('Rise/Rise_City');
    // The view comes from the base class, so it can be read only after `super`.
    const { view } = this;
    this.blocks = new ChapterBlocks(view, chapter);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const { view, blocks } = this;
    showCityAndHeroes(view);
    blocks.draw(MISSIONS);
    GameEventManager.on(GameEventType.TASK_UPDATE, this, () => blocks.draw(MISSIONS));
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, () => blocks.redrawMissions());
    return true;
  }

  protected override belongingsChanged(): void {
    showCityAndHeroes(this.view);
  }

  override onHide(): void {
    super.onHide();
    this.blocks.clear();
  }
}

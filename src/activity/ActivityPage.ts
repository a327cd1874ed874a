import type { UiObject } from '../engine/ui/UiObject';
import { ComFunConfig } from '../core/ComFunConfig';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent } from '../engine/ui/UiComponent';
import { UiLoader } from '../engine/ui/UiLoader';
import type { AnyComponent, ComponentName } from '../engine/ui/UiShapes';
import { Page } from '../ui/framework/Page';
import { ActivityBinding, type ActivityView } from './ActivityBinding';
import type { ActivityInfo } from './ActivityInfo';
import type { ActivityParam } from './ActivityParam';
import { getData } from './heldActivities';
import { showTimeLeft } from './timeLeft';
import { wordingOf, nameOf } from './wordingOf';

/** Value of `job` for heroes on horseback. */
const RIDER_JOB = 2;
/** Vertical position of the hero in the page header, in pixels. With a smaller value, tall hats would be cut off. */
const HERO_TOP = 5;
const RIDER_TOP = 23;

/**
 * A page of the activity dialogs. Subclasses draw the activity; this class opens it, follows its changes and shows the
 * time left.
 */
export abstract class ActivityPage<out K extends ComponentName = AnyComponent> extends Page<K> implements ActivityView {
  protected readonly binding: ActivityBinding;
  /** Background picture and hero id of the page header. */
  protected readonly background: string = 'market';
  protected readonly hero: number = 0;

  /** `events`: events that refresh the page, besides changes of the activity. */
  constructor(component: K, events: readonly string[] = []) {
    super(component);
    this.binding = new ActivityBinding(this, events);
  }

  abstract refresh(activity: ActivityInfo): void;

  override onDisplay(record: ActivityParam): boolean {
    super.onDisplay(record);
    const activity = getData(record.defaultActID);
    if (activity) this.showHead(activity);
    return this.binding.open(record.defaultActID);
  }

  override onHide(): void {
    super.onHide();
    this.binding.close();
  }

  protected override belongingsChanged(): void {
    this.binding.refreshView();
  }

  tick(activity: ActivityInfo): void {
    showTimeLeft(this.view, activity);
  }

  /** Does nothing: the dialog itself replaces the page of an activity that has ended. */
  leave(): void {}

  /** Moves the page to the area that the dialog reserves for pages. */
  fit({ x, y, width, height }: Pick<UiObject, 'x' | 'y' | 'width' | 'height'>): void {
    this.setXY(x, y);
    this.setSize(width, height);
    this.view.setSize(width, height);
  }

  /** Shows name, description and picture of the activity above the page. Some pages have no such header. */
  private showHead({ temActivityDefine: define }: ActivityInfo): void {
    const head = this.view.findChild('com_head') as UiComponent<'Activity/head'> | null;
    if (!head) return;
    head.getChild('com_place').getChild('lod_bg').url = ResConfig.getDialogBg(this.background);
    head.getChild('title').text = nameOf(define);
    head.getChild('text_tips').text = wordingOf(define.desc);
    const figure = head.getChild('com_place').getChild('lod_hero');
    const hasHero = this.hero > 0;
    figure.visible = hasHero;
    if (hasHero) this.showHero(figure);
  }

  private showHero(figure: UiLoader): void {
    const isRider = TemplateReader.getTemplateById(TemplateReader.HERO, this.hero)?.job === RIDER_JOB;
    figure.y = isRider ? RIDER_TOP : HERO_TOP;
    ComFunConfig.createHeroSpineAni(figure, null, this.hero);
  }
}

import { Callback } from '../engine/Callback';
import { Skeleton } from '../engine/Skeleton';
import type { UiObject } from '../engine/ui/UiObject';
import { ResConfig } from './ResConfig';
import { TemplateReader } from './TemplateReader';

const FIGURE_LABEL = 'NAME_HERO_SPINE_ANI';
/** Lowest grade (`potential`) whose heroes also move in selection lists where heroes of lower grades stand still. */
const MOVING_GRADE = 4;

/** How a beaten hero is shown: he falls now, or he lies on the ground already. */
export type Defeat = 'falls' | 'lies';

interface Portrait {
  hero: number | string;
  play: boolean;
  selection: boolean;
  defeat?: Defeat;
}

/** Position of the animated hero relative to the middle of the holder's bottom edge. `turned` mirrors the hero. */
export interface Stance {
  x: number;
  y: number;
  turned?: boolean;
}

/** The portrait that was requested last for each holder. Deleted when it is loaded. */
const latestRequests = new WeakMap<UiObject, Portrait>();
/** The `portraitKey` of the hero that each skeleton shows. */
const shownPortraits = new WeakMap<Skeleton, string>();

/** A redraw with "lies" must not interrupt a hero who still falls, so both have the same key. */
const portraitKey = ({ hero, play, selection, defeat }: Portrait) => `${hero} ${play} ${selection} ${!!defeat}`;

/** The hero stands still if `play` is off. In a `selection` list, heroes of high grades then move calmly. */
interface PortraitOptions {
  play?: boolean;
  selection?: boolean;
  stance?: Stance;
  defeat?: Defeat;
}

/** Shows a hero's animated figure at the bottom of `holder`, and `placeholder` until the figure is loaded. */
export function showHeroPortrait(
  holder: UiObject,
  placeholder: UiObject | null,
  hero: number | string,
  { play = true, selection = false, stance = { x: 0, y: 0 }, defeat }: PortraitOptions = {},
): void {
  const figure = figureOf(holder);
  figure.position.set(holder.width / 2 + stance.x, holder.height + stance.y);
  figure.scale.x = stance.turned ? -1 : 1;
  const portrait = { hero, play, selection, defeat };
  const isLoading = latestRequests.has(holder);
  const isAlreadyShown = !isLoading && shownPortraits.get(figure) === portraitKey(portrait);
  // Only the placeholder is visible until the figure is loaded.
  holder.visible = isAlreadyShown;
  if (placeholder) placeholder.visible = !isAlreadyShown;
  if (isAlreadyShown) return;
  latestRequests.set(holder, portrait);
  // If another hero is still being loaded, `load` continues with this one.
  if (!isLoading) load(holder, placeholder, figure);
}

/** The skeleton that shows heroes in `holder`. Created on first use. */
function figureOf(holder: UiObject): Skeleton {
  let figure = holder.node.children.find((child) => child.label === FIGURE_LABEL) as Skeleton | undefined;
  if (!figure) {
    figure = new Skeleton();
    figure.label = FIGURE_LABEL;
    holder.node.addChild(figure);
  }
  return figure;
}

/** Removes the animated hero from `holder`, also while it is still loading. */
export function clearHeroPortrait(holder: UiObject): void {
  latestRequests.delete(holder);
  holder.node.children.find((child) => child.label === FIGURE_LABEL)?.destroy();
}

/**
 * Loads and shows the hero that was requested last for `holder`. If another hero is requested during the loading, that
 * one is loaded next. The placeholder stays visible if the file cannot be loaded.
 */
function load(holder: UiObject, placeholder: UiObject | null, figure: Skeleton): void {
  const { hero: loadedHero } = latestRequests.get(holder)!;
  const loadHeroSpineAniEnd = (isLoaded: boolean) => {
    if (figure.destroyed || holder.isDisposed) return;
    const latestRequest = latestRequests.get(holder)!;
    const isOtherHero = String(latestRequest.hero) !== String(loadedHero);
    if (isOtherHero) {
      load(holder, placeholder, figure);
      return;
    }
    latestRequests.delete(holder);
    holder.visible = isLoaded;
    if (isLoaded) showLoaded(placeholder, figure, latestRequest);
    else shownPortraits.delete(figure);
  };
  figure.load(
    ResConfig.getHeroSpineAni(loadedHero),
    Callback.of(null, () => loadHeroSpineAniEnd(true)),
    Callback.of(null, () => loadHeroSpineAniEnd(false)),
  );
}

/** Shows the loaded hero in place of the placeholder. */
function showLoaded(placeholder: UiObject | null, figure: Skeleton, portrait: Portrait): void {
  if (placeholder) placeholder.visible = false;
  if (portrait.defeat === 'falls') figure.play('dead', false);
  else if (portrait.defeat === 'lies') figure.showLastPose('dead');
  else if (!isMoving(portrait)) figure.stop();
  shownPortraits.set(figure, portraitKey(portrait));
}

/** Whether the animation that begins when a hero is loaded continues. */
function isMoving({ hero, play, selection }: Portrait): boolean {
  const grade = Number(TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.potential);
  return play || (selection && grade >= MOVING_GRADE);
}

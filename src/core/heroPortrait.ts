import { Callback } from '../engine/Callback';
import { Skeleton } from '../engine/Skeleton';
import type { UiObject } from '../engine/ui/UiObject';
import { ResConfig } from './ResConfig';
import { TemplateReader } from './TemplateReader';

const FIGURE_LABEL = 'NAME_HERO_SPINE_ANI';
/**
 * Lowest grade (`potential`) whose heroes have the calm animation 'animation2'. Selection lists play it for heroes that
 * would otherwise stand still.
 */
const QUIET_ANIMATION_GRADE = 4;

interface Portrait {
  hero: number | string;
  play: boolean;
  selection: boolean;
}

/** Position of the animated hero relative to the middle of the holder's bottom edge. `turned` mirrors the hero. */
export interface Stance {
  x: number;
  y: number;
  turned?: boolean;
}

const pendingPortraits = new WeakMap<UiObject, Portrait>();
/** The `portraitKey` of the hero that each skeleton shows. */
const shownPortraits = new WeakMap<Skeleton, string>();

const portraitKey = ({ hero, play, selection }: Portrait) => `${hero} ${play} ${selection}`;

/**
 * Shows a hero's animated figure at the bottom of `holder`. If several heroes are requested while one loads, the last
 * one is shown.
 */
export function showHeroPortrait(
  holder: UiObject,
  placeholder: UiObject | null,
  hero: number | string,
  play = true,
  selection = false,
  { x, y, turned = false }: Stance = { x: 0, y: 0 },
): void {
  let figure = holder.node.children.find((child) => child.label === FIGURE_LABEL) as Skeleton | undefined;
  if (!figure) {
    figure = new Skeleton();
    figure.label = FIGURE_LABEL;
    holder.node.addChild(figure);
  }
  figure.position.set(holder.width / 2 + x, holder.height + y);
  figure.scale.x = turned ? -1 : 1;
  const loading = pendingPortraits.has(holder);
  const wish = { hero, play, selection };
  // The same portrait is already shown: a redraw must not restart its animation.
  if (!loading && shownPortraits.get(figure) === portraitKey(wish)) {
    holder.visible = true;
    if (placeholder) placeholder.visible = false;
    return;
  }
  pendingPortraits.set(holder, wish);
  holder.visible = false;
  if (placeholder) placeholder.visible = true;
  if (!loading) load(holder, placeholder, figure);
}

/** Removes the animated hero from `holder`, also while it is still loading. */
export function clearHeroPortrait(holder: UiObject): void {
  pendingPortraits.delete(holder);
  holder.node.children.find((child) => child.label === FIGURE_LABEL)?.destroy();
}

function load(holder: UiObject, placeholder: UiObject | null, figure: Skeleton): void {
  const { hero } = pendingPortraits.get(holder)!;
  const loadHeroSpineAniEnd = (loaded: boolean) => {
    if (figure.destroyed || holder.isDisposed) return;
    const wish = pendingPortraits.get(holder)!;
    if (String(wish.hero) !== String(hero)) {
      load(holder, placeholder, figure);
      return;
    }
    pendingPortraits.delete(holder);
    holder.visible = loaded;
    if (placeholder && loaded) placeholder.visible = false;
    if (loaded) playAnimation(figure, wish);
    if (loaded) shownPortraits.set(figure, portraitKey(wish));
    else shownPortraits.delete(figure);
  };
  figure.load(
    ResConfig.getHeroSpineAni(hero),
    Callback.of(null, () => loadHeroSpineAniEnd(true)),
    Callback.of(null, () => loadHeroSpineAniEnd(false)),
  );
}

function playAnimation(figure: Skeleton, { hero, play, selection }: Portrait): void {
  const calm =
    selection && Number(TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.potential) >= QUIET_ANIMATION_GRADE;
  if (play) {
    if (selection) figure.play('animation');
  } else if (!calm || !figure.play('animation2')) figure.stop();
}

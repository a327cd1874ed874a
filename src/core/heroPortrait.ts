import { Callback } from '../engine/Callback';
import { Skeleton } from '../engine/Skeleton';
import type { UiObject } from '../engine/ui/UiObject';
import { ResConfig } from './ResConfig';
import { TemplateReader } from './TemplateReader';

const NAME = 'NAME_HERO_SPINE_ANI';
/** From this grade (`potential`) on, heroes have a quiet second animation, which selection lists play. */
const CALM_FROM = 4;

interface Wish {
  hero: number | string;
  play: boolean;
  selection: boolean;
}

/** Position of the figure relative to the middle of the holder's bottom edge. `turned` mirrors the figure. */
export interface Stance {
  x: number;
  y: number;
  turned?: boolean;
}

const wishes = new WeakMap<UiObject, Wish>();
/** Key of the portrait that each figure shows. */
const shown = new WeakMap<Skeleton, string>();

const nameOf = ({ hero, play, selection }: Wish) => `${hero} ${play} ${selection}`;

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
  let figure = holder.node.children.find((child) => child.label === NAME) as Skeleton | undefined;
  if (!figure) {
    figure = new Skeleton();
    figure.label = NAME;
    holder.node.addChild(figure);
  }
  figure.position.set(holder.width / 2 + x, holder.height + y);
  figure.scale.x = turned ? -1 : 1;
  const loading = wishes.has(holder);
  const wish = { hero, play, selection };
  // The same portrait is already shown: a redraw must not restart its animation.
  if (!loading && shown.get(figure) === nameOf(wish)) {
    holder.visible = true;
    if (placeholder) placeholder.visible = false;
    return;
  }
  wishes.set(holder, wish);
  holder.visible = false;
  if (placeholder) placeholder.visible = true;
  if (!loading) load(holder, placeholder, figure);
}

/** Removes the figure from `holder`, also while it is still loading. */
export function clearHeroPortrait(holder: UiObject): void {
  wishes.delete(holder);
  holder.node.children.find((child) => child.label === NAME)?.destroy();
}

function load(holder: UiObject, placeholder: UiObject | null, figure: Skeleton): void {
  const { hero } = wishes.get(holder)!;
  const loadHeroSpineAniEnd = (loaded: boolean) => {
    if (figure.destroyed || holder.isDisposed) return;
    const wish = wishes.get(holder)!;
    if (String(wish.hero) !== String(hero)) {
      load(holder, placeholder, figure);
      return;
    }
    wishes.delete(holder);
    holder.visible = loaded;
    if (placeholder && loaded) placeholder.visible = false;
    if (loaded) move(figure, wish);
    if (loaded) shown.set(figure, nameOf(wish));
    else shown.delete(figure);
  };
  figure.load(
    ResConfig.getHeroSpineAni(hero),
    Callback.of(null, () => loadHeroSpineAniEnd(true)),
    Callback.of(null, () => loadHeroSpineAniEnd(false)),
  );
}

function move(figure: Skeleton, { hero, play, selection }: Wish): void {
  const calm = selection && Number(TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.potential) >= CALM_FROM;
  if (play) {
    if (selection) figure.play('animation');
  } else if (!calm || !figure.play('animation2')) figure.stop();
}

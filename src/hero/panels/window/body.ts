import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiObject } from '../../../engine/ui/UiObject';
import type { Skeleton } from '../../../engine/Skeleton';
import { SkeletonTemplet } from '../../../ui/framework/SkeletonTemplet';
import { HeroState } from '../../../citywar/HeroState';
import { ManageBasis } from '../../../core/ManageBasis';
import { PlayerGroupsData } from '../../../citywar/PlayerGroupsData';
import { getHeroCityID } from '../../../recruit/poolContents';
import { TemplateReader } from '../../../core/TemplateReader';
import { cityName } from '../../../core/names';
import { placeOf } from '../../../citywar/groupPlaces';
import { recall } from '../../../citywar/callBack';

/** Shows a hero with his troops, one of them in front. */
export type Body = UiOf<'Hero3/body'>;

/** Scale of the hero or the troops in front, and of the hero or the troops behind. */
const FRONT = 1;
const HERO_BEHIND = 0.75;
const TROOP_BEHIND = 0.62;
const BEHIND_ALPHA = 0.75;
/** Horizontal positions. Whoever stands in front is near the middle. */
const HERO_X = { front: 140, behind: 40 };
const TROOPS_X = { front: 196, behind: 272, alone: 140 };

/** Puts the hero or his troops in front, between the two layers of the ember animation. */
export function arrangeBody(body: Body, isHeroInFront: boolean): void {
  const [hero, troops] = [body.getChild('btn_hero'), body.getChild('btn_army')];
  const [front, back] = isHeroInFront ? [hero, troops] : [troops, hero];
  const [embersBehind, embersInFront] = [body.getChild('ani_hero_b'), body.getChild('ani_hero_f')];
  orderLayers(body, [back, embersBehind, front, embersInFront]);
  front.alpha = 1;
  back.alpha = BEHIND_ALPHA;

  // The picture behind is smaller than the one in front, which is nearer to the middle.
  const heroScale = isHeroInFront ? FRONT : HERO_BEHIND;
  const troopScale = isHeroInFront ? TROOP_BEHIND : FRONT;
  hero.getChild('g_ani').setScale(heroScale, heroScale);
  troops.getChild('icon').setScale(troopScale, troopScale);
  hero.x = isHeroInFront ? HERO_X.front : HERO_X.behind;
  if (!hero.visible) troops.x = TROOPS_X.alone;
  else troops.x = isHeroInFront ? TROOPS_X.behind : TROOPS_X.front;
}

/** Arranges children of a body one above the other, the first one at the back. Its other children keep their order. */
function orderLayers(body: Body, layers: readonly UiObject[]): void {
  const lowestIndex = Math.min(...layers.map((layer) => body.getChildIndex(layer)));
  layers.forEach((layer, i) => body.setChildIndex(layer, lowestIndex + i));
}

const HERO_SCALE = 1.45;

/** The animated figures of the heroes on the bodies of `UnitBodies`. */
export class BodyHeroes {
  private readonly figures = new Map<Body, { id: number; skeleton: Skeleton }>();

  /** Shows a hero on a body; none for the id 0, or until his animation file has loaded. */
  show(body: Body, heroId: number): void {
    const area = body.getChild('btn_hero');
    area.visible = heroId > 0;
    if (this.figures.get(body)?.id === heroId) return;
    this.remove(body);
    const skeleton = heroId ? SkeletonTemplet.inst.createSkeleton(heroId) : null;
    if (!skeleton) return;
    this.figures.set(body, { id: heroId, skeleton });
    skeleton.label = 'NAME_HERO_SPINE_ANI';
    skeleton.scale.set(HERO_SCALE);
    area.getChild('g_ani').node.addChild(skeleton);
    skeleton.play(0, true);
  }

  /** Lets the hero of a body move, or makes him stand still. */
  setMoving(body: Body, moves: boolean): void {
    const skeleton = this.figures.get(body)?.skeleton;
    if (moves) skeleton?.resume();
    else skeleton?.pause();
  }

  remove(body: Body): void {
    this.figures.get(body)?.skeleton.destroy();
    this.figures.delete(body);
  }
}

// Texts beside the hero in the hero and troop window.

const JOINS_AFTER_TEXT = 211071;

/**
 * Shows where the hero's troop group is while it is away, with a button that calls the group back. `heroId` is 0 if there
 * is nothing to show.
 */
export function showGroupState(body: Body, heroId: number): void {
  const group = heroId ? PlayerGroupsData.getisHeroInGroup(heroId) : null;
  const isAway = !!group && group.nState !== HeroState.NORMAL;
  body.getChild('gp_1').visible = isAway;
  if (!isAway) return;
  body.getChild('text_place').text = placeOf(group);
  body
    .getChild('btn_recall')
    .offAll(showGroupState)
    .onClick(showGroupState, () => recall(group, heroId));
}

/**
 * Some heroes join the player when he has conquered a city: names this city until then. `missingHeroId` is 0 if there is
 * nothing to show.
 */
export function getHeroFromCity(body: Body, missingHeroId: number): void {
  const cityText = body.getChild('text_city');
  const city = missingHeroId ? getHeroCityID(missingHeroId) : 0;
  cityText.visible = city > 0 && !ManageBasis.classes.WorldMapData.getCityIsClearance(city);
  if (cityText.visible) cityText.text = TemplateReader.getLanguageById(JOINS_AFTER_TEXT, [cityName(city)]);
}

import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { slipOf } from '../../engine/slipOf';
import { stage } from '../../engine/Stage';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { TEAM_PLACES } from '../../core/teamPlaces';
import { Skeleton } from '../../engine/Skeleton';
import { SkeletonTemplet } from '../../ui/framework/SkeletonTemplet';
import { UiObject } from '../../engine/ui/UiObject';

/** The positions 0 to 2 are the front row, 3 to 5 the back row. */
const FIRST_BACK_PLACE = 3;
const FRONT_SCALES = { hero: 0.5, troop: 0.3 };
const BACK_SCALES = { hero: 0.47, troop: 0.26 };
/** Page of a position's ground that shows no country's colour. */
const NO_COLOUR = 0;
/** The dragged hero follows the pointer when it has moved by this number of pixels. */
const DRAG_STEP = 5;

/** How the ground of a position looks while a hero is dragged. */
enum Drag {
  NONE,
  TARGET,
  /** The hero who is dragged comes from here. */
  START,
}

/** Pages of the controller `c_free` of a position. */
enum Ground {
  TAKEN,
  FREE,
  /** The team cannot take another hero. */
  CLOSED,
}

/** Pages of the controller `cState`: whether a hero leads troops. */
enum Followers {
  NONE = 1,
  TROOPS,
}

/** One of the six positions. */
interface POS_DATA {
  /** Shows the hero and his troops. Moves while the player drags him. */
  com: UiOf<'HeroTeam/place'>;
  ground: UiOf<'HeroTeam/place_bg'>;
  /** Where `com` is while nobody drags it. */
  homeX: number;
  homeY: number;
  hero: Figure;
  troop: Figure;
}

/** What the team window does when the player taps a hero of the team or drags him to another position. */
interface BoardActions {
  isTaken(place: number): boolean;
  /** `to` is -1 if the player has dropped the hero beside all positions. */
  swap(from: number, to: number): void;
  tap(place: number): void;
}

/**
 * Draws the heroes and troops at the six positions of a team, and lets the player drag them to other positions. `show`
 * draws the team. `onPress`, `onMove` and `onRelease` follow the pointer. What a tap or a drag changes is decided by
 * the team window (`BoardActions`), which then calls `show` again.
 */
export class TeamBoard {
  private readonly m_aryPos: POS_DATA[];
  /** Position of the hero whom the player presses or drags, -1 for none. */
  private m_nPosIdx = -1;
  /** The last point of the pointer that the hero has followed, and its distance from his corner. */
  private press = { x: 0, y: 0, dx: 0, dy: 0, moved: false };

  constructor(
    private readonly view: UiComponent,
    private readonly actions: BoardActions,
  ) {
    this.m_aryPos = Array.from({ length: TEAM_PLACES }, (_, i) => {
      const com = view.findChild(`com_icon_${i}`) as POS_DATA['com'];
      return {
        com,
        ground: view.findChild(`com_icon_bg_${i}`) as POS_DATA['ground'],
        homeX: com.x,
        homeY: com.y,
        hero: new Figure(),
        troop: new Figure(),
      };
    });
  }

  listen(): void {
    this.view.on('down', this, this.onPress);
    stage.on('move', this, this.onMove);
    stage.on('up', this, this.onRelease);
  }

  /** Removes all heroes and troops and stops listening to the pointer. */
  clear(): void {
    this.view.offAll(this);
    stage.offAllCaller(this);
    this.m_nPosIdx = -1;
    for (const place of this.m_aryPos) {
      place.ground.setPage('c_state', Drag.NONE);
      place.hero.remove();
      place.troop.remove();
    }
  }

  /** Draws the team. `hasRoom` marks free positions as available for another hero; otherwise they fade. */
  show(heroes: readonly (HeroDataClass | null)[], hasRoom: boolean, isFallen: (hero: HeroDataClass) => boolean): void {
    const freeGround = hasRoom ? Ground.FREE : Ground.CLOSED;
    this.m_aryPos.forEach((place, position) => {
      const hero = heroes[position];
      const { com } = place;
      const scales = position < FIRST_BACK_PLACE ? FRONT_SCALES : BACK_SCALES;
      com.visible = !!hero;
      place.ground.setPage('c_free', hero ? Ground.TAKEN : freeGround);
      const isDragged = position === this.m_nPosIdx;
      if (!isDragged) com.setXY(place.homeX, place.homeY);
      place.troop.show(hero?.itArmy ?? 0, com.getChild('g_army_ani'), scales.troop);
      place.hero.show(hero?.id ?? 0, com.getChild('g_hero_ani'), scales.hero);
      if (!hero) return;
      com.grayed = isFallen(hero);
      com.setPage('cState', hero.itArmy ? Followers.TROOPS : Followers.NONE);
      com.getChild('text_name').text = `${hero.name} ${hero.lv}`;
    });
  }

  /** Lights up the ground of one position in the colour of a country. */
  flash(position: number, country: number): void {
    const { ground } = this.m_aryPos[position];
    ground.setPage('c_tab', country);
    const light = ground.getChild('lod_ani');
    light.url = 'ui://HeroTeam/ani_light';
    const removeLight = () => {
      light.url = '';
      ground.setPage('c_tab', NO_COLOUR);
    };
    // Plays the light once, then removes it.
    light.clip?.setPlaySettings(0, -1, 1, -1, Callback.of(null, removeLight));
  }

  /** The position at a point of the stage, other than `except`; -1 if there is none. */
  private placeAt(x: number, y: number, except = -1): number {
    return this.m_aryPos.findIndex(({ ground }, position) => {
      if (position === except) return false;
      const point = ground.stageToLocal(x, y);
      return point.x >= 0 && point.y >= 0 && point.x <= ground.width && point.y <= ground.height;
    });
  }

  /** The player presses the team: notes which hero he may drag or tap. */
  private onPress(info: PointerInfo): void {
    const isAlreadyPressed = this.m_nPosIdx >= 0;
    if (isAlreadyPressed) return;
    const place = this.placeAt(info.stageX, info.stageY);
    if (place < 0 || !this.actions.isTaken(place)) return;
    this.m_nPosIdx = place;
    const { com } = this.m_aryPos[place];
    // Draws the dragged hero above all others.
    com.parent?.setChildIndex(com, com.parent.numChildren - 1);
    // The hero keeps this distance (`dx`, `dy`) from the pointer while the player drags him.
    const pointer = com.parent!.stageToLocal(info.stageX, info.stageY);
    this.press = { x: info.stageX, y: info.stageY, dx: pointer.x - com.x, dy: pointer.y - com.y, moved: false };
  }

  /** Moves the dragged hero with the pointer, and marks the position where he would be put. */
  private onMove(info: PointerInfo): void {
    const { press, m_nPosIdx: start } = this;
    const isDragging = start >= 0;
    // Smaller movements add up, because `press` keeps the last point that the hero has followed.
    if (!isDragging || slipOf(press, info) < DRAG_STEP) return;
    press.x = info.stageX;
    press.y = info.stageY;
    press.moved = true;
    const { com } = this.m_aryPos[start];
    const pointer = com.parent!.stageToLocal(press.x, press.y);
    com.setXY(pointer.x - press.dx, pointer.y - press.dy);

    const target = this.placeAt(press.x, press.y, start);
    const stateOf = (position: number) => {
      if (position === start) return Drag.START;
      return position === target ? Drag.TARGET : Drag.NONE;
    };
    this.m_aryPos.forEach(({ ground }, position) => ground.setPage('c_state', stateOf(position)));
  }

  private onRelease(): void {
    const start = this.m_nPosIdx;
    if (start < 0) return;
    this.m_nPosIdx = -1;
    for (const { ground } of this.m_aryPos) ground.setPage('c_state', Drag.NONE);
    if (this.press.moved) this.actions.swap(start, this.placeAt(this.press.x, this.press.y, start));
    else this.actions.tap(start);
  }
}

/** The animated hero or soldier at one position of a team. */
class Figure {
  /** Id of the hero or troop type; 0 for none. */
  private id = 0;
  /** Null while the file of the animation is loading. */
  private skeleton: Skeleton | null = null;

  /**
   * Draws a hero or soldier in `parent`; the id 0 removes him. If his file is still loading, the team window draws again
   * when the file has arrived.
   */
  show(id: number, parent: UiObject, scale: number): void {
    if (this.id !== id) this.remove();
    if (!id || this.skeleton) return;
    this.id = id;
    this.skeleton = SkeletonTemplet.inst.createSkeleton(id);
    if (!this.skeleton) return;
    this.skeleton.scale.set(scale);
    parent.node.addChild(this.skeleton);
    this.skeleton.play(0, true);
  }

  remove(): void {
    this.skeleton?.destroy();
    this.skeleton = null;
    this.id = 0;
  }
}

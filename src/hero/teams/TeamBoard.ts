import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import type { Skeleton } from '../../engine/Skeleton';
import { slipOf } from '../../engine/slipOf';
import { stage } from '../../engine/Stage';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { SkeletonTemplet } from '../../ui/framework/SkeletonTemplet';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { TEAM_PLACES } from '../../core/teamPlaces';

const BACK_ROW = 3;
const HERO_SCALE = [0.5, 0.47];
const TROOP_SCALE = [0.3, 0.26];
/** Pixels that the pointer must move before a drag begins. */
const DRAG_START_DISTANCE = 5;

const IDLE = 0;
const TARGET = 1;
const DRAGGED = 2;

const TAKEN = 0;
const FREE = 1;
const CLOSED = 2;

const ALONE = 1;
const WITH_TROOPS = 2;

/** The animated hero or soldier at one position. `skeleton` is null while its file is loading. */
interface Figure {
  id: number;
  skeleton: Skeleton | null;
}

interface POS_DATA {
  com: UiOf<'HeroTeam/place'>;
  ground: UiOf<'HeroTeam/place_bg'>;
  homeX: number;
  homeY: number;
  hero: Figure;
  troop: Figure;
}

/** What the team window does when the player taps a hero of the team or drags him to another position. */
interface BoardActions {
  isTaken(place: number): boolean;
  swap(from: number, to: number): void;
  tap(place: number): void;
}

/** Draws the heroes and troops at the six positions of a team, and lets the player drag them to other positions. */
export class TeamBoard {
  private readonly m_aryPos: POS_DATA[];
  private m_nPosIdx = -1;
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
        hero: { id: 0, skeleton: null },
        troop: { id: 0, skeleton: null },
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
      place.ground.setPage('c_state', IDLE);
      removeFigure(place.hero);
      removeFigure(place.troop);
    }
  }

  /** Draws the team. `hasRoom` marks free positions as available for another hero; otherwise they fade. */
  show(heroes: readonly (HeroDataClass | null)[], hasRoom: boolean, isFallen: (hero: HeroDataClass) => boolean): void {
    this.m_aryPos.forEach((place, i) => {
      const hero = heroes[i];
      const { com } = place;
      const row = i >= BACK_ROW ? 1 : 0;
      com.visible = !!hero;
      place.ground.setPage('c_free', hero ? TAKEN : hasRoom ? FREE : CLOSED);
      if (i !== this.m_nPosIdx) com.setXY(place.homeX, place.homeY);
      showFigure(place.troop, hero?.itArmy ?? 0, com.getChild('g_army_ani'), TROOP_SCALE[row]);
      showFigure(place.hero, hero?.id ?? 0, com.getChild('g_hero_ani'), HERO_SCALE[row]);
      if (!hero) return;
      com.grayed = isFallen(hero);
      com.setPage('cState', hero.itArmy ? WITH_TROOPS : ALONE);
      com.getChild('text_name').text = `${hero.name} ${hero.lv}`;
    });
  }

  /** Lights up the ground of one position in the colour of a country. */
  flash(at: number, country: number): void {
    const { ground } = this.m_aryPos[at];
    ground.setPage('c_tab', country);
    const light = ground.getChild('lod_ani');
    light.url = 'ui://HeroTeam/ani_light';
    light.clip?.setPlaySettings(
      0,
      -1,
      1,
      -1,
      Callback.of(null, () => {
        light.url = '';
        ground.setPage('c_tab', 0);
      }),
    );
  }

  private placeAt(x: number, y: number, except = -1): number {
    return this.m_aryPos.findIndex(({ ground }, i) => {
      if (i === except) return false;
      const at = ground.stageToLocal(x, y);
      return at.x >= 0 && at.y >= 0 && at.x <= ground.width && at.y <= ground.height;
    });
  }

  private onPress(info: PointerInfo): void {
    if (this.m_nPosIdx >= 0) return;
    const place = this.placeAt(info.stageX, info.stageY);
    if (place < 0 || !this.actions.isTaken(place)) return;
    this.m_nPosIdx = place;
    const { com } = this.m_aryPos[place];
    com.parent?.setChildIndex(com, com.parent.numChildren - 1);
    const at = com.parent!.stageToLocal(info.stageX, info.stageY);
    this.press = { x: info.stageX, y: info.stageY, dx: at.x - com.x, dy: at.y - com.y, moved: false };
  }

  private onMove(info: PointerInfo): void {
    const { press } = this;
    if (this.m_nPosIdx < 0 || slipOf(press, info) < DRAG_START_DISTANCE) return;
    press.x = info.stageX;
    press.y = info.stageY;
    press.moved = true;
    const { com } = this.m_aryPos[this.m_nPosIdx];
    const at = com.parent!.stageToLocal(press.x, press.y);
    com.setXY(at.x - press.dx, at.y - press.dy);
    const over = this.placeAt(press.x, press.y, this.m_nPosIdx);
    this.m_aryPos.forEach(({ ground }, i) =>
      ground.setPage('c_state', i === this.m_nPosIdx ? DRAGGED : i === over ? TARGET : IDLE),
    );
  }

  private onRelease(): void {
    const from = this.m_nPosIdx;
    if (from < 0) return;
    this.m_nPosIdx = -1;
    for (const { ground } of this.m_aryPos) ground.setPage('c_state', IDLE);
    if (this.press.moved) this.actions.swap(from, this.placeAt(this.press.x, this.press.y, from));
    else this.actions.tap(from);
  }
}

function removeFigure(figure: Figure): void {
  figure.skeleton?.destroy();
  figure.skeleton = null;
  figure.id = 0;
}

/** Draws a hero or soldier. If its file is still loading, the team window draws again when the file has arrived. */
function showFigure(figure: Figure, id: number, at: UiObject, scale: number): void {
  if (figure.id !== id) removeFigure(figure);
  if (!id || figure.skeleton) return;
  figure.id = id;
  figure.skeleton = SkeletonTemplet.inst.createSkeleton(id);
  if (!figure.skeleton) return;
  figure.skeleton.scale.set(scale);
  at.node.addChild(figure.skeleton);
  figure.skeleton.play(0, true);
}

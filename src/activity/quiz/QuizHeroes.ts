import { BattleConfig } from '../../battle/sim/BattleConfig';
import { BattleFormula } from '../../battle/sim/BattleFormula';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { CharData } from '../../player/CharData';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { ActivityQALogic as Quiz } from './ActivityQALogic';
import type { QA_PlayerInfo } from './quizRecords';
import { quadrantOf } from './quizRules';

/** The quadrants of the arena. Each of them is an answer. */
export const QUADRANTS = ['com_answerA', 'com_answerB', 'com_answerC', 'com_answerD'] as const;
const FIGURE_SCALE = 0.5;
/** Pixels between a hero's position and his name plate. */
const PLATE_OFFSET = 24;
/** Argument of `GameAniBase.playAni`. */
const REPEATED = true;

/** A player in the arena: an animated hero (`figure`) with a name plate. */
interface Avatar {
  figure: GameAniBase;
  plate: UiOf<'QuestionsAnswer/com_model'>;
  x: number;
  y: number;
  /** Destination of the hero while he walks. */
  to: { x: number; y: number } | null;
}

/**
 * The heroes of all players in the arena of the quiz. Each walks to where his player has tapped. The player's own hero
 * moves at once, the others follow what the server sends.
 */
export class QuizHeroes {
  private readonly plrObjs = new Map<number, Avatar>();
  /** Whether the player has hidden the heroes of all others. */
  private areOthersHidden = false;

  constructor(private readonly arena: UiOf<'QuestionsAnswer/QuestionsAnswer.com_section'>) {}

  /** The player's own hero. Undefined until the server has sent that he is in the arena. */
  get own(): Readonly<Avatar> | undefined {
    return this.plrObjs.get(CharData.playerUid);
  }

  /** Adds the heroes of new players, removes those who have left, and lets the others walk to their new places. */
  update(): void {
    for (const uid of [...this.plrObjs.keys()]) if (!Quiz.playerDts[uid]) this.dropAvatar(uid);
    for (const [key, player] of Object.entries(Quiz.playerDts)) {
      const uid = Number(key);
      const place = this.placeOf(player);
      const avatar = this.plrObjs.get(uid);
      if (!avatar) this.addAvatar(uid, player, place);
      // The player's own hero walks only where he taps.
      else if (uid !== CharData.playerUid) this.followPlayer(avatar, place);
    }
  }

  /** Position of a player in the arena, in pixels. */
  private placeOf({ x, y }: QA_PlayerInfo): { x: number; y: number } {
    const { width, height } = this.arena;
    return { x: Math.floor((x + 0.5) * width), y: Math.floor((y + 0.5) * height) };
  }

  /** Adds the hero of a player to the arena, with a name plate. */
  private addAvatar(uid: number, { defId, name }: QA_PlayerInfo, { x, y }: { x: number; y: number }): void {
    const figure = new GameAniBase();
    figure.setData(defId, BattleConfig.DIR_BOTTOM, BattleConfig.UNIT_BEHAVIOR_STAND);
    figure.scale.set(FIGURE_SCALE);
    const plate = UiPackage.createComponent('QuestionsAnswer/com_model')!;
    plate.getChild('text_name').text = name;
    plate.setPage('c_player', uid === CharData.playerUid);
    this.arena.node.addChild(figure);
    this.arena.addChild(plate);
    this.plrObjs.set(uid, { figure, plate, x, y, to: null });
    figure.visible = uid === CharData.playerUid || !this.areOthersHidden;
  }

  private dropAvatar(uid: number): void {
    const avatar = this.plrObjs.get(uid);
    avatar?.figure.destroy();
    avatar?.plate.dispose();
    this.plrObjs.delete(uid);
  }

  private followPlayer(avatar: Avatar, place: { x: number; y: number }): void {
    const destination = avatar.to ?? avatar;
    // When other players move, this one may already be walking to `place`. He must not start again.
    if (destination.x !== place.x || destination.y !== place.y) this.walk(avatar, place);
  }

  private walk(avatar: Avatar, to: { x: number; y: number }): void {
    avatar.to = to;
    const direction = BattleFormula.calcDir(avatar.x, avatar.y, to.x, to.y);
    playRepeatedly(avatar.figure, BattleConfig.UNIT_BEHAVIOR_RUN, direction);
  }

  /** Lets the player's own hero walk to a place in the arena. */
  walkTo(place: { x: number; y: number }): void {
    const avatar = this.plrObjs.get(CharData.playerUid);
    if (avatar) this.walk(avatar, place);
  }

  /** Moves all heroes by up to `step` pixels. Called in each frame. */
  advance(step: number): void {
    for (const avatar of this.plrObjs.values()) this.moveAvatar(avatar, step);
  }

  /** Moves a hero by up to `step` pixels towards his destination. */
  private moveAvatar(avatar: Avatar, step: number): void {
    if (avatar.to) {
      const dx = avatar.to.x - avatar.x;
      const dy = avatar.to.y - avatar.y;
      const distance = Math.hypot(dx, dy);
      const isStillWalking = distance > step;
      const share = isStillWalking ? step / distance : 1;
      avatar.x += dx * share;
      avatar.y += dy * share;
      if (!isStillWalking) {
        avatar.to = null;
        playRepeatedly(avatar.figure, BattleConfig.UNIT_BEHAVIOR_STAND);
      }
    }
    avatar.figure.position.set(avatar.x, avatar.y);
    avatar.plate.setXY(avatar.x, avatar.y + PLATE_OFFSET);
  }

  /** Heroes who cheered or fell after the last question stand again. */
  standUp(): void {
    for (const { figure, to } of this.plrObjs.values())
      if (!to) playRepeatedly(figure, BattleConfig.UNIT_BEHAVIOR_STAND);
  }

  /** Heroes in the quadrant of the right answer cheer, all others fall. */
  playAct(rightQuadrant: number): void {
    const { width, height } = this.arena;
    for (const avatar of this.plrObjs.values()) {
      avatar.to = null;
      const isRight = quadrantOf(avatar.x, avatar.y, width, height) === rightQuadrant;
      if (isRight) playRepeatedly(avatar.figure, BattleConfig.UNIT_BEHAVIOR_WIN);
      else avatar.figure.playAni(BattleConfig.UNIT_BEHAVIOR_DEAD, BattleConfig.DIR_BOTTOM);
    }
    const effect = this.arena.getChild('ani_right');
    const quadrant = this.arena.getChild(QUADRANTS[rightQuadrant] ?? QUADRANTS[0]);
    effect.setXY(quadrant.x + (quadrant.width - effect.width) / 2, quadrant.y + (quadrant.height - effect.height) / 2);
    // Moves the effect in front of the heroes.
    this.arena.addChild(effect);
    effect.playOnce();
  }

  /** Marks the first player of the ranking. */
  markFirst(curFirstUid: number | undefined): void {
    for (const [uid, { plate }] of this.plrObjs) plate.setPage('c_first', uid === curFirstUid);
  }

  /** Hides the other players, because among them it is hard to find one's own hero, or shows them again. */
  hidePlayer(areOthersHidden: boolean): void {
    this.areOthersHidden = areOthersHidden;
    for (const [uid, { figure }] of this.plrObjs) figure.visible = uid === CharData.playerUid || !areOthersHidden;
  }

  /** Keeps each hero in his quadrant when the size of the arena changes: the quadrant is his player's answer. */
  scalePositions(scaleX: number, scaleY: number): void {
    this.plrObjs.forEach((avatar) => {
      for (const place of [avatar, avatar.to]) {
        if (!place) continue;
        place.x *= scaleX;
        place.y *= scaleY;
      }
    });
  }

  removeAll(): void {
    for (const uid of [...this.plrObjs.keys()]) this.dropAvatar(uid);
  }
}

function playRepeatedly(figure: GameAniBase, behavior: number, direction = BattleConfig.DIR_BOTTOM): void {
  figure.playAni(behavior, direction, null, false, REPEATED);
}

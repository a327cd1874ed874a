import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ActivityQALogic as Quiz } from './ActivityQALogic';
import { QUADRANTS, type QuizHeroes } from './QuizHeroes';
import { getUploadPos, Phase, quadrantOf } from './quizRules';

const NOWHERE = -1;

/** Follows the player's hero through the arena, and sends where he stands. The quadrant is the player's answer. */
export class OwnAnswer {
  /** Index of the quadrant in which the hero stands. */
  private sltIdx = NOWHERE;
  /** Position of the hero that was sent last. */
  private lastPos = '';

  constructor(
    private readonly arena: UiOf<'QuestionsAnswer/QuestionsAnswer.com_section'>,
    private readonly heroes: QuizHeroes,
  ) {}

  /** Forgets what was sent and where the hero stood. */
  reset(): void {
    this.lastPos = '';
    this.sltIdx = NOWHERE;
  }

  /** Sends the answer as soon as it has changed, and marks its quadrant. */
  checkPos(phase: Phase): void {
    const { own } = this.heroes;
    if (!own || phase === Phase.ENDED) return;
    const { width, height } = this.arena;
    const quadrant = quadrantOf(own.x, own.y, width, height);
    if (quadrant === this.sltIdx) return;
    this.sltIdx = quadrant;
    QUADRANTS.forEach((name, index) => this.arena.getChild(name).setPage('c_state', index === quadrant));
    const areAnswersOpen = phase === Phase.ANSWERING || phase === Phase.CLOSING;
    if (areAnswersOpen) this.sendPosition(getUploadPos(own.x, own.y, width, height));
  }

  /** Sends the position of the hero if he has moved since it was sent last. */
  sendMovement(phase: Phase): void {
    const { own } = this.heroes;
    if (!own || phase === Phase.ENDED) return;
    const position = getUploadPos(own.x, own.y, this.arena.width, this.arena.height);
    if (position !== this.lastPos) this.sendPosition(position);
  }

  private sendPosition(position: string): void {
    this.lastPos = position;
    Quiz.sendMoveAndAnserReq(this.sltIdx + 1, CharData.playerUid, position);
  }
}

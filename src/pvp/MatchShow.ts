import { Callback } from '../engine/Callback';
import type { Transition } from '../engine/ui/Transition';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { type Duelist, showDuelist } from './duelists';
import type { HeroFigures } from './HeroFigures';

interface Candidate {
  getChild(name: 'com_player'): UiOf<'Arena/duelist'>;
}

const STEPS = ['aa', 'bb', 'cc', 'dd'];
/** Position in the animation, in milliseconds, from which the opponent is in view. */
const OPPONENT_VISIBLE_AT_MS = 1600;

/** Search animation before a match: the list scrolls past other players to the opponent. */
export class MatchShow {
  private shown = 0;
  private candidates: Duelist[] = [];

  constructor(
    private readonly list: UiList,
    private readonly animation: Transition,
    figures: HeroFigures,
  ) {
    list.itemRenderer = (index: number, item: Candidate) =>
      showDuelist(item.getChild('com_player'), figures, this.candidates[index]);
    for (const step of STEPS)
      animation.setHook(
        step,
        Callback.of(this, () => list.scrollToView(Math.min(this.shown++, STEPS.length - 1), true), [], false),
      );
  }

  /**
   * Plays the search animation; the last candidate is the opponent. If `isShown` is false, the animation starts shortly
   * before the opponent comes into view.
   */
  play(candidates: Duelist[], isShown: boolean, onFound: () => void): void {
    this.candidates = candidates;
    this.list.numItems = candidates.length;
    this.shown = isShown ? 0 : candidates.length - 1;
    this.list.scrollToView(this.shown);
    this.animation.play(Callback.of(null, onFound), 1, 0, isShown ? 0 : OPPONENT_VISIBLE_AT_MS);
  }

  /** Marks the opponent as winner or loser. `page` is a page of his controller `c_result`. */
  showResult(page: number): void {
    const opponent: Candidate = this.list.rowAt(this.candidates.length - 1)!;
    opponent.getChild('com_player').setPage('c_result', page);
  }

  stop(): void {
    this.animation.stop();
  }
}

import { Callback } from '../engine/Callback';
import type { Transition } from '../engine/ui/Transition';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { type Duelist, showDuelist } from './duelists';
import type { HeroFigures } from './HeroFigures';

interface Candidate {
  getChild(name: 'com_player'): UiOf<'Arena/duelist'>;
}

/** Labels of the animation at which the list scrolls to the next candidate. */
const STEPS = ['aa', 'bb', 'cc', 'dd'];
/** Position in the animation from which the opponent is in view. */
const OPPONENT_VISIBLE_AT_SECONDS = 1.6;

/** Search animation before a match: the list scrolls past other players to the opponent. */
export class MatchShow {
  private nextCandidate = 0;
  private candidates: Duelist[] = [];

  constructor(
    private readonly list: UiList,
    private readonly animation: Transition,
    figures: HeroFigures,
  ) {
    list.itemRenderer = (index: number, item: Candidate) =>
      showDuelist(item.getChild('com_player'), figures, this.candidates[index]);
    const scrollToNext = () => list.scrollToView(Math.min(this.nextCandidate++, STEPS.length - 1), true);
    for (const step of STEPS) animation.setHook(step, Callback.of(this, scrollToNext, [], false));
  }

  /**
   * Plays the search animation; the last candidate is the opponent. Without `showsSearch`, the animation starts shortly
   * before the opponent comes into view.
   */
  play(candidates: Duelist[], { showsSearch, onFound }: { showsSearch: boolean; onFound: () => void }): void {
    this.candidates = candidates;
    this.list.numItems = candidates.length;
    const opponent = candidates.length - 1;
    this.nextCandidate = showsSearch ? 0 : opponent;
    this.list.scrollToView(this.nextCandidate);
    this.animation.play(Callback.of(null, onFound), 1, 0, showsSearch ? 0 : OPPONENT_VISIBLE_AT_SECONDS);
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

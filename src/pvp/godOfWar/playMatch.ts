import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { GodOfWarMatchEndCom } from './GodOfWarMatchEndCom';
import { TEAMS } from './godOfWarRules';
import { numberedName } from '../../core/numberedName';

type MatchView = UiOf<'Arena/GodArrangment'>;

/**
 * Plays the fights of a God of War match, one in each row, and then calls `onEnd`. `teams` are the player's teams, then
 * those of his opponent, and `victories` says which fights he has won. All fights are started at once: the animations
 * of the second and the third begin with a pause.
 */
export function playMatch(
  view: MatchView,
  teams: readonly GodOfWarMatchEndCom[],
  victories: readonly boolean[],
  onEnd: () => void,
): void {
  victories.forEach((isWon, row) => {
    const isLast = row === victories.length - 1;
    const animation = view.getTransition(numberedName('ani_fight', row + 1));
    animation.setHook('ani', Callback.of(null, playClash, [view, row + 1], false));
    const showWinner = () => {
      teams[row].setBattleResult(isWon);
      teams[TEAMS + row].setBattleResult(!isWon);
      if (isLast) onEnd();
    };
    animation.play(Callback.of(null, showWinner));
  });
  if (!victories.length) onEnd();
}

/** Plays a flash between the two teams of a row. Rows count from 1. */
function playClash(view: MatchView, row: number): void {
  const flash = view.getChild('ani_fight');
  const middle = view.getChild(numberedName('ani', row));
  flash.setXY(middle.x - flash.width / 2, middle.y - flash.height / 2);
  flash.playOnce();
}

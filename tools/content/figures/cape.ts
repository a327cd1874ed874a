import { fine, GOLD, INK, move, outline, part, stroke, tone } from './drawing';
import type { Dress } from './equipment';

/** A cape on the back of a figure. `sway` is how far its lower edge swings back. */
export function cape({ sway, cape: colour = '', hem }: Dress): string {
  const lowerEdge = `${-29 - sway} ${24 - sway * 0.4} Q${-22 - sway * 0.8} ${30 - sway * 0.3} ${-16 - sway * 0.6} ${25 - sway * 0.2} Q${-8 - sway * 0.4} 31 0 25`;
  return (
    part(`M-7 -26 C-18 -18 ${-21 - sway * 0.5} 0 ${lowerEdge} L8 -22Z`, colour) +
    tone(
      `M-8 -10 C-10 4 ${-12 - sway * 0.4} 14 ${-16 - sway * 0.6} ${24 - sway * 0.2} Q${-8 - sway * 0.4} 30 0 24 L4 -10Z`,
      '#000',
      0.25,
    ) +
    stroke(
      `M-13 -12 C${-17 - sway * 0.4} 2 ${-19 - sway * 0.6} 12 ${-23 - sway * 0.8} ${23 - sway * 0.3}`,
      '#fff',
      1.4,
      0.35,
    ) +
    fine(
      stroke(`M-7 -14 C-9 0 ${-10 - sway * 0.5} 12 ${-12 - sway * 0.6} 22`, INK, 1, 0.45) +
        stroke(`M-11 -17 C-15 -4 ${-16 - sway * 0.5} 10 ${-19 - sway * 0.7} 20`, INK, 0.9, 0.35),
    ) +
    (hem ? drawHem(`M${lowerEdge}`, hem, sway) : '')
  );
}

/** The lower edge of a cape: a golden line, or white fur with black spots. */
function drawHem(lowerEdge: string, hem: 'gold' | 'ermine', sway: number): string {
  if (hem === 'gold') return move(0.6, -2.4, stroke(lowerEdge, GOLD, 2.8));
  const spots = [-24, -17, -10, -3].map((x, i) => `M${x - sway * (0.9 - i * 0.25)} ${23 + (i % 2) - sway * 0.3} v2.4`);
  return (
    move(0.4, -1.5, stroke(lowerEdge, INK, 6 + outline) + stroke(lowerEdge, '#f4f0e6', 6.4)) +
    stroke(spots.join(' '), INK, 1.7)
  );
}

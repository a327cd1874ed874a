import type { WorldBossData } from '../WorldBossData';

interface Bar {
  getChild(name: 'bar' | 'lod_bg'): { url: string | null; width: number };
  getChild(name: 'text_hpNum'): { text: string };
}

/**
 * Draws the boss's health. Several bars lie on top of one another: the top one, which is emptied first, covers the next
 * one. A text such as "X7" says how many full bars are left below the top one.
 */
export function drawHpBar(bar: Bar, health: ReturnType<WorldBossData['getBossHpBar']>): void {
  const { BarL: topPicture, BarBgL: nextPicture, hpNum: fullBarsBelow } = health;
  const { latticeHp: healthPerBar, latticeHpMin: healthInTopBar } = health;
  const topBar = bar.getChild('bar');
  const nextBar = bar.getChild('lod_bg');
  topBar.url = topPicture;
  nextBar.url = nextPicture;
  topBar.width = healthPerBar ? (nextBar.width * healthInTopBar) / healthPerBar : 0;
  bar.getChild('text_hpNum').text = `X${Math.max(fullBarsBelow, 0)}`;
}

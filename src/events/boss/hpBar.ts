import type { WorldBossData } from '../WorldBossData';

interface Bar {
  getChild(name: 'bar' | 'lod_bg'): { url: string | null; width: number };
  getChild(name: 'text_hpNum'): { text: string };
}

/** Draws the top health bar in front of the next one, and the number of bars that are left. */
export function drawHpBar(
  bar: Bar,
  { BarL, BarBgL, hpNum, latticeHp, latticeHpMin }: ReturnType<WorldBossData['getBossHpBar']>,
): void {
  const top = bar.getChild('bar');
  const below = bar.getChild('lod_bg');
  top.url = BarL;
  below.url = BarBgL;
  top.width = latticeHp ? (below.width * latticeHpMin) / latticeHp : 0;
  bar.getChild('text_hpNum').text = `X${Math.max(hpNum, 0)}`;
}

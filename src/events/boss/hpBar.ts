import type { WorldBossData } from '../WorldBossData';

interface Bar {
  getChild(name: 'bar' | 'lod_bg'): { url: string | null; width: number };
  getChild(name: 'text_hpNum'): { text: string };
}

/** The uppermost bar over the next one, and how many are left. Whole health is a full bar. */
export function drawHpBar(
  bar: Bar,
  { BarL, BarBgL, hpNum, latticeHp, latticeHpMin }: ReturnType<WorldBossData['getBossHpBar']>,
  health: number,
): void {
  const [top, below] = [bar.getChild('bar'), bar.getChild('lod_bg')];
  const isWhole = health > 0 && latticeHpMin < 1e-9;
  top.url = BarL;
  below.url = BarBgL;
  top.width = latticeHp ? below.width * (isWhole ? 1 : latticeHpMin / latticeHp) : 0;
  bar.getChild('text_hpNum').text = `X${Math.max(hpNum, 0)}`;
}

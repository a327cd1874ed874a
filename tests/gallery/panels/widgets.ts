import type { PanelSamples } from '../panels';

const won = ['3:10001:200', '3:10002:4500', '3:10003:12345', '3:10021:800', '3:20080:3', '3:70001:10'];

export const panels: PanelSamples = {
  COMMON_MESSAGEBOX: () => ({
    state: 0,
    content: 'Spend 200 gold to end the building work now?\nThe queue is free at once.',
    cost: '3:10001:200',
  }),
  'COMMON_MESSAGEBOX.long': () => ({
    state: 2,
    content: 'You have played for three hours without a rest. Look out of the window, and come back later. '.repeat(7),
  }),
  COMMON_PROMPT_TEXT: () => ({ des: 'Not enough silver.\nThe market has more.' }),
  COMMON_OBTAIN_DIALOG: () => ({ item: [...won.slice(0, 4), '4:1001:1'], gift: won.slice(4), cState: 3 }),
  'COMMON_OBTAIN_DIALOG.ten': () => ({ item: Array.from({ length: 10 }, (_, i) => `3:${12101 + i}:1`), cState: 3 }),
  COMMON_BOXANIMATION: () => ({ item: won.join(','), num: 12 }),
  COMMON_BOXREVIEW: () => ({ reward: won.slice(0, 3).join(',') }),
  COMMON_OBTAIN_SWAP: () => ({
    type: 1,
    type2: 1,
    heroUid: 1,
    lackStr: 15_000,
    data: [
      { idx: 0, rewardStr: won.slice(0, 3).join(','), tisp: '', topRightPrompt: 'Double\nspoils' },
      { idx: 1, rewardStr: won.slice(2).join(','), tisp: '', topRightPrompt: '' },
    ],
  }),
  COMMON_RANKING: () => ({
    nType: 6,
    nOwnRank: 25,
    pOwnItem: { aryParam: ['Aldric,RVR,1001:0', '120', ''] },
    aryItem: ['Tsukiko', 'Gavro', 'Idris', 'Ysolde', 'Bran'].map((name, i) => ({
      aryParam: [`${name},RVR,${1001 + i}:${i}`, String(900 - i * 70), won.slice(0, 4 - Math.min(i, 3)).join(',')],
    })),
  }),
  COMMON_PROP_PREVIEW: () => ({
    aryProp: [
      { name: 'atk', base: 320 },
      { name: 'def', base: 150 },
      { name: 'maxhp', base: 2400 },
    ],
  }),
  COMMON_WAIT: () => ({ delayShowTime: 1, maxShowTime: 5000 }),
};

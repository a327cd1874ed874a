import { splitList } from '../../core/splitList';

/** An entry in the list of the platform welfare window: a row of its table. */
export interface WelfareTitle {
  id: number | string;
  defineID: number | string;
  operator: string;
  /** Kind of page that the entry opens. The page shows the gifts that have the same value in their column `single`. */
  type: number | string;
  title: string;
  /** Tabs on the page of the entry: "kind of gift,text|…". */
  childTitle?: string;
  /** Pictures of the page: "name of the child component,picture|…". */
  banner?: string;
  cstate?: number | string;
  /** Whether the entry disappears from the list when all its gifts are claimed. */
  disappear?: number | string;
  redType?: number | string;
  sort?: number | string;
}

export interface SubTitle {
  type: number;
  title: string;
}

export function subTitles(title: WelfareTitle): SubTitle[] {
  return splitList(title.childTitle, '|').map((entry) => {
    const [type, text = ''] = entry.split(',');
    return { type: Number(type), title: text };
  });
}

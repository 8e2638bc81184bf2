import { Armchair, List } from 'lucide-react';

/** The two ways in which a page shows the students to press. */
export const SEATS_LABEL = (
  <>
    <Armchair className="max-md:hidden" />
    座位点名
  </>
);

export const TABLE_LABEL = (
  <>
    <List className="max-md:hidden" />
    表格模式
  </>
);

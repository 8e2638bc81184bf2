/*
 * Renders a heading and four lists, each of which fetches its own JSON array of names once
 * mounted, so its links appear only after that request is answered.
 */
import { createElement as h, useEffect, useState } from 'react';
import { createRoot } from 'react-dom/client';

function List({ address }) {
  const [rows, setRows] = useState([]);
  useEffect(() => {
    fetch(address).then(async (answer) => setRows(await answer.json()));
  }, [address]);
  const row = (name) => h('li', { key: name }, h('a', { href: '#' }, name));
  return h('ul', null, rows.map(row));
}

const lists = [1, 2, 3, 4].map((list) => h(List, { key: list, address: `/list/${list}` }));
createRoot(document.getElementById('root')).render(h('main', null, h('h1', null, '班级'), lists));

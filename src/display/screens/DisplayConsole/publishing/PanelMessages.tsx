import { useState } from 'react';

/** What a panel has to say: why something failed, and what has been done. */
export function usePanelMessages() {
  const [error, setError] = useState('');
  const [notice, setNotice] = useState('');
  function clear() {
    setError('');
    setNotice('');
  }
  return { error, notice, setError, setNotice, clear };
}

export function PanelMessages({ error, notice }: { error: string; notice: string }) {
  return (
    <>
      {error ? (
        <p role="alert" className="text-bad text-small">
          {error}
        </p>
      ) : null}
      {notice ? (
        <p role="status" className="text-good text-small">
          {notice}
        </p>
      ) : null}
    </>
  );
}

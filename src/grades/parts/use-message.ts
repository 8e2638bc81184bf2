import { useCallback, useState } from 'react';

export interface BoardMessage {
  tone: 'good' | 'bad';
  text: string;
}

/** The last thing that the board has to say; null takes it back. */
export type Say = (...message: [tone: BoardMessage['tone'], text: string] | [null]) => void;

export function useMessage(): [BoardMessage | null, Say] {
  const [message, setMessage] = useState<BoardMessage | null>(null);
  const say = useCallback<Say>((tone, text?: string) => setMessage(tone && { tone, text: text ?? '' }), []);
  return [message, say];
}

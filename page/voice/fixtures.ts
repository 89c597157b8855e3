/** A system voice for tests: it notes what it says and is silent again when the test says so. */
export function installSystemVoice() {
  class Utterance {
    rate = 1;
    onend?: () => void;
    constructor(readonly text: string) {}
  }
  let speaking: Utterance | null = null;
  const said: string[] = [];
  const speechSynthesis = {
    getVoices: () => [],
    speak(utterance: Utterance) {
      if (speaking) throw new Error(`"${utterance.text}" began while "${speaking.text}" was heard`);
      speaking = utterance;
      said.push(utterance.rate === 1 ? utterance.text : `${utterance.text} ×${utterance.rate}`);
    },
    cancel() {
      speaking = null;
    },
  };
  Object.assign(globalThis, { speechSynthesis, SpeechSynthesisUtterance: Utterance });
  return {
    said,
    isSpeaking: () => speaking !== null,
    /** Ends what is heard now and gives the page time to say the next thing. */
    async finish() {
      const ended = speaking;
      speaking = null;
      ended?.onend?.();
      await settled();
    },
  };
}

export const settled = () => new Promise((resolve) => setTimeout(resolve, 5));

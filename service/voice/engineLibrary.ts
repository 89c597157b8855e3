/*
 * Binds the C functions of the speech library through koffi and wraps them so that callers get
 * plain values or a Failure instead of status codes. Functions that create something write a
 * pointer into an out parameter, which make checks and returns. Model files and WAV memory are
 * released here after use, while the synthesizer stays with the caller, who passes it back to
 * loadModel and speak.
 */
import koffi from 'koffi';
import { Failure } from '#shared/lib/failure';

type Type = Parameters<typeof koffi.sizeof>[0];
/** Something that the library has made. Only the library knows what is in it. */
type Made = unknown;
/**
 * A single slot, which koffi fills with the pointer that the library writes.
 */
type Out = [Made];

/** The functions of the speech engine's library that the console calls, in the shape in which it calls them. */
export function loadEngineLibrary(path: string) {
  const library = koffi.load(path);
  const find = (name: string, result: Type, parameters: Type[]) => library.func(`voicevox_${name}`, result, parameters);

  const made = 'void *';
  const out = koffi.out(koffi.pointer('void *'));
  const freeText = find('json_free', 'void', [made]);
  // Koffi turns the result into a JavaScript string and then calls json_free on the original, so
  // nobody has to free it by hand.
  const ownText = koffi.disposable('str', freeText);
  // These structs are passed by value, so the order and width of their fields must match the
  // library's own.
  const runtimeOptions = koffi.struct({ filename: 'str' });
  const synthesizerOptions = koffi.struct({ accelerationMode: 'int32', threads: 'uint16' });
  const speechOptions = koffi.struct({ raiseQuestions: 'bool' });

  const loadRuntime = find('onnxruntime_load_once', 'int32', [runtimeOptions, out]);
  const openDictionary = find('open_jtalk_rc_new', 'int32', ['str', out]);
  const defaultSynthesizerOptions = find('make_default_initialize_options', synthesizerOptions, []);
  const createSynthesizer = find('synthesizer_new', 'int32', [made, made, synthesizerOptions, out]);
  const openModel = find('voice_model_file_open', 'int32', ['str', out]);
  const closeModel = find('voice_model_file_delete', 'void', [made]);
  const describeModel = find('voice_model_file_create_metas_json', ownText, [made]);
  const loadModel = find('synthesizer_load_voice_model', 'int32', [made, made]);
  const defaultSpeechOptions = find('make_default_tts_options', speechOptions, []);
  const speak = find('synthesizer_tts', 'int32', [
    made,
    'str',
    'uint32',
    speechOptions,
    koffi.out(koffi.pointer('uintptr_t')),
    out,
  ]);
  const freeWav = find('wav_free', 'void', [made]);
  const explain = find('error_result_to_message', 'str', ['int32']);

  /** The library answers with a number: 0, or what went wrong. It explains that in Japanese. */
  function check(code: number): void {
    if (code !== 0) throw new Failure(`VOICEVOX: ${explain(code)}`);
  }

  function make(call: (out: Out) => number): Made {
    const result: Out = [null];
    // The code is checked first, so after a failure the caller gets an exception and never the
    // empty slot.
    check(call(result));
    return result[0];
  }

  // The model is closed as soon as use returns, so use must finish its work synchronously and not
  // keep the model. Opening stands outside the try, because a failed open leaves nothing to close.
  function withModel<Result>(path: string, use: (model: Made) => Result): Result {
    const model = make((result) => openModel(path, result));
    try {
      return use(model);
    } finally {
      closeModel(model);
    }
  }

  return {
    version: find('get_version', 'str', []) as () => string,
    runtimeName: find('get_onnxruntime_lib_versioned_filename', 'str', []) as () => string,

    createSynthesizer(runtimePath: string, dictionary: string): Made {
      const runtime = make((result) => loadRuntime({ filename: runtimePath }, result));
      const analyser = make((result) => openDictionary(dictionary, result));
      // The synthesizer is built from the runtime and the dictionary, so both must exist by now.
      return make((result) => createSynthesizer(runtime, analyser, defaultSynthesizerOptions(), result));
    },
    /** What a voice model tells of itself, as JSON. */
    describeModel: (path: string): string => withModel(path, (model) => describeModel(model)),
    loadModel(synthesizer: Made, path: string): void {
      withModel(path, (model) => check(loadModel(synthesizer, model)));
    },
    speak(synthesizer: Made, text: string, styleId: number): Uint8Array {
      // The library writes the size of the WAV data in bytes here, and the decoding below depends
      // on it.
      const length = [0];
      const wav = make((result) => speak(synthesizer, text, styleId, defaultSpeechOptions(), length, result));
      try {
        // The bytes are decoded before the finally block gives the memory back. The hint asks
        // koffi for a typed array instead of a list of numbers.
        return koffi.decode(wav, koffi.array('uint8', length[0] ?? 0, 'Typed'));
      } finally {
        freeWav(wav);
      }
    },
  };
}
